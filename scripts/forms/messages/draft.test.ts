import { expect, test } from 'vitest';
import { draftErrors, draftFromMessage, draftFromRequest, insertIntoField, normalizeStaffCodes } from './draft';

const storedMessage = {
  chtype: 'Message',
  chfolder: 'inbox',
  chfrom: 'KB',
  chto: 'JS',
  chmobile: '',
  chsubject: 'Lift',
  chmessage: 'At nine',
};
const quote = '\n\n\n\n_____________________________\n\nAt nine';

test.each([
  ['Reply', {}, { to: 'KB', subject: 'Re: Lift' }],
  ['Reply All', { chfrom: '', chsubject: 'Re: Lift' }, { to: 'JS', subject: 'Re: Lift' }],
  ['Reply', { chtype: 'Email', chfrom: 'ann@example.com' }, { to: 'ann@example.com', subject: 'Re: Lift' }],
  ['Reply', { chtype: 'SMS', chfrom: '+44 7700 900123' }, { mobile: '+44 7700 900123', subject: 'Re: Lift' }],
  ['Reply', { chtype: 'SMS', chmobile: '07700900123' }, { mobile: '07700900123', subject: 'Re: Lift' }],
  ['Reply', { chfolder: 'sent', chfrom: 'JS', chto: 'KB,AN' }, { to: 'KB,AN', subject: 'Re: Lift' }],
  ['Forward', { chsubject: 'Re: Lift' }, { to: '', subject: 'Fw: Re: Lift' }],
])('the action "%s" for a message with %o fills in recipient, subject and the old text', (action, changed, expected) =>
  expect(draftFromMessage({ ...storedMessage, ...changed }, action)).toEqual(
    draftFromRequest({ ...expected, message: quote }),
  ),
);

test('a text message needs a telephone number, all others a recipient and a subject', () => {
  expect(Object.keys(draftErrors(draftFromRequest(), 'Email'))).toEqual(['to', 'subject', 'message']);
  expect(Object.keys(draftErrors(draftFromRequest({ message: 'Hi' }), 'SMS'))).toEqual(['mobile']);
});

test.each([
  ['Message', { to: 'DISPATCH' }, []],
  ['Email', { to: 'Ines <ines@example.org>, a@x.org', cc: 'b@x.org' }, []],
  ['Email', { to: 'KB', cc: 'ines.example.org', bcc: 'a@x.org b@x.org' }, ['to', 'cc', 'bcc']],
  ['SMS', { mobile: '+44 7700 900123' }, []],
  ['SMS', { mobile: '(555) 123-4567, 0412-345-678; 06.12.34.56.78' }, []],
  ['SMS', { mobile: 'Ines' }, ['mobile']],
  ['SMS', { mobile: 'Gate 12, floor 3' }, ['mobile']],
])('a message of the type "%s" with the recipients %o has errors in the fields %j', (type, recipients, expected) => {
  const draft = draftFromRequest({ subject: 'Lift', message: 'Hi', ...recipients });
  expect(Object.keys(draftErrors(draft, type))).toEqual(expected);
});

test('staff codes in small letters are replaced by those in the list of staff', () =>
  expect(normalizeStaffCodes('kb; JS,Office', ['JS', 'KB'])).toBe('KB,JS,Office'));

test.each([
  ['to', 'a@x.org, b@x.org', ['b@x.org', 'c@x.org'], 'a@x.org,b@x.org,c@x.org'],
  ['mobile', '', ['0770 900 1'], '07709001'],
  ['message', `Hi${quote}`, ['On our way'], `Hi\nOn our way${quote}`],
  ['message', quote, ['On our way'], `On our way${quote}`],
  ['message', 'Yes, yes, yes, <soon>', ['On our way, now'], 'Yes, yes, yes, <soon>\nOn our way, now'],
] as const)('chosen entries are added to the field "%s"', (field, text, chosen, expected) =>
  expect(insertIntoField(field, text, chosen)).toBe(expected),
);
