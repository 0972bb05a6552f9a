import { ComponentQuery } from '../../component/ComponentQuery';
import { toList } from '../../core/lang';

/**
 * Calls the listeners that wait for a pause in the typing, as if people had made one and left the field before they
 * close something. What those save would be lost with it.
 */
export function flushChanges(closing: any): void {
  for (const field of ComponentQuery.query('[isFormField]', toList(closing))) {
    if (field.containsFocus) {
      // Whoever stays after all goes on in a number where they were.
      field.settleDraft?.(field.isPickerField ? 'leave' : 'press');
    }
    // Half a name of which a server still has to say whom it means is no choice.
    if (!field.forceSelection || !field.getOpenEntries?.().length) {
      field.events?.['change']?.flush();
    }
  }
}
