/*
 * Loads a locale script in a page with another character set, and looks at an amount and a date to
 * see that its texts arrive whole.
 */
import { expect, test } from 'vitest';

test.each(['locale-en_GB.js', 'locale-en_GB-debug.js'])(
  '%s translates a page that declares another character set',
  async (file) => {
    const frame = document.createElement('iframe');
    frame.src = `/test-server/locale-page?code=en_GB&file=${file}`;
    const loaded = new Promise((resolve) => frame.addEventListener('load', resolve));
    document.body.append(frame);
    await loaded;
    const { Dova } = frame.contentWindow as unknown as { Dova: any };
    // Without this the test could pass for nothing: in a UTF-8 page the pound sign would be read
    // correctly anyway.
    expect(frame.contentDocument?.characterSet).toBe('windows-1252');
    expect(Dova.util.Format.currency(1234.5)).toBe('£1,234.50');
    const field = Dova.create('Dova.form.field.Date', { value: new Date(2024, 2, 1) });
    expect(field.getRawValue()).toBe('01/03/2024');
    frame.remove();
  },
);
