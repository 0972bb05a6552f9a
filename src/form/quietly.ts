/** Whether a field's value is valid, without marking the field or telling anybody. */
export function isValidQuietly(field: { preventMark: boolean; isValid(): boolean }): boolean {
  const { preventMark } = field;
  field.preventMark = true;
  try {
    return field.isValid();
  } finally {
    field.preventMark = preventMark;
  }
}
