/*
 * Compares the links of the three builders with the exact text expected, so a change in the
 * escaping fails here.
 */
import { expect, test } from 'vitest';
import { mailLink, phoneLink, smsLink } from './contactLinks';

// A lone line feed in a body becomes `%0D%0A`, while the `\r\n` in a subject shrinks to one space.
test.each([
  [mailLink({ to: 'a@x.org; b@x.org,', cc: 'c@x.org' }), 'mailto:a@x.org,b@x.org?cc=c@x.org'],
  [mailLink({ to: 'a@x.org?bcc=spy@x.org' }), 'mailto:a@x.org%3Fbcc%3Dspy@x.org'],
  [mailLink({ subject: 'Hi&bcc=spy\r\nBcc: spy' }), 'mailto:?subject=Hi%26bcc%3Dspy%20Bcc%3A%20spy'],
  [mailLink({ body: '1\n&to=spy#\uD83D' }), 'mailto:?body=1%0D%0A%26to%3Dspy%23%EF%BF%BD'],
  [smsLink('0770 1; 0770 2?body=', 'At 9,&x'), 'sms:07701,07702?body=At%209%2C%26x'],
  [phoneLink('+44 (0)20 7946-0000, 0770 2'), 'tel:+442079460000'],
])('no address or text can add a recipient to a link: %s', (link, expected) => expect(link).toBe(expected));
