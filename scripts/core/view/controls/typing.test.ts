import { expect, test } from 'vitest';
import { submitText, trackTyping } from './typing';

test.each([
  ['date', '0026-12-29', '2026-12-29'],
  ['date', '0098-12-29', '1998-12-29'],
  ['date', '2027-01-02', '2027-01-02'],
  ['datetime-local', '0026-12-29T08:30', '2026-12-29T08:30'],
  ['text', '0026-12-29', '0026-12-29'],
])('when the user leaves a field for a %s with %s, it contains %s', async (type, value, expected) => {
  const submittedTexts: string[] = [];
  const field = Object.assign(new EventTarget(), { type, value });
  field.addEventListener('input', trackTyping);
  field.addEventListener('change', (event) => submitText(event, (text) => submittedTexts.push(text)));
  // Browsers send "change" for each digit of a date, but for a text only when the user leaves the field.
  for (const event of ['input', 'change', 'blur']) field.dispatchEvent(new Event(event));
  expect([field.value, submittedTexts.at(-1)]).toEqual([expected, expected]);
});
