import { html, type TemplateResult } from 'lit';
import { button } from '#core/view/controls/commands';
import { dateInput, pickInput, switchInput, textInput } from '#core/view/controls/inputs';
import { translate } from '#session/language/translation';
import { type CodeChoice, clientSurveyForm as form, state } from './clientSurveyForm';

/** Both addresses have the same labels: an answer is known by its step too. */
const nameOf = (label: string): string => `${state.step}/${label}`;

function field(label: string) {
  const name = nameOf(label);
  return { label, value: state.answers[name] ?? '', onChange: (text: string) => form.answer(name, text) };
}

const picked = (label: string) => ({ label, value: translate(field(label).value) });

const text = (label: string) => textInput(field(label));
const area = () => textInput({ ...field('Details'), lines: 6 });
const code = (label: string, codes: CodeChoice) =>
  pickInput({ ...picked(label), onClick: () => form.lookup(nameOf(label), codes) });
const choice = (label: string, choices: string) =>
  pickInput({ ...picked(label), onClick: () => form.lookupAction(nameOf(label), choices) });
const words = (sentence: string) => html`<p>${translate(sentence)}</p>`;

const several = (label: string, kind: string) => [
  area(),
  button({ text: label, run: () => form.lookup(nameOf('Details'), { kind, result: 'cdesc', multiple: true }) }, 'wide'),
];

const addPhotos = () =>
  button({ text: 'Add Photos', icon: 'camera', enabled: !!form.rooms.selected, run: form.addPhoto }, 'wide');

const person = () => [
  code('Your Title', { kind: 'Title', line: 'ccode', result: 'ccode' }),
  ...['Your First Name', 'Your Last Name'].map(text),
  textInput({ ...field('Your Email Address'), type: 'email' }),
  textInput({ ...field('Your Mobile Number'), type: 'tel' }),
  choice('Your Preferred Contact Method', 'Email,Mobile'),
  choice('Your Preferred Contact Time', 'Morning,Afternoon,Evening'),
];

const address = () => [
  ...['Address Line 1', 'Address Line 2', 'City'].map(text),
  code('Country', { kind: 'Country', short: 'ccode', result: 'cdesc' }),
  code('Property Type', { kind: 'Property Type', result: 'ccode' }),
  choice('Bedrooms', '1,2,3,4,5,6,7,8,9,10,N/A'),
  choice('Floor', '1,2,3,4,5,6,7,8,9,10,10-15,15-20,>20,N/A'),
  choice('Stairs or Lift', 'Lift,Stairs,N/A'),
  choice('Distance can park from Entrance', '0-10m,10-20m,20-30m,30-40m,40-50m,>50m'),
  words('Please add photos to help us understand the access to this address (if possible)'),
  addPhotos(),
];

function date(): TemplateResult[] {
  const { label, value, onChange } = field('Is the Date Firm?:');
  return [
    dateInput(field('Date of Move:')),
    switchInput({ label, value: value === 'Yes', onChange: (on) => onChange(on ? 'Yes' : 'No') }),
  ];
}

const welcome = () => [
  words('Welcome to Tavu, the mobile tool for remote client surveys.'),
  words('Please let us guide you through the survey process.'),
  html`<img src="include/tavu.svg" alt="" width="120" height="120">`,
];

export const ROOM_STEP = 8;

export const steps: [heading: string, content: () => unknown][] = [
  ['Welcome To Tavu', welcome],
  ['Step 1. Please tell us about yourself', person],
  ['Step 2. Please tell us where you are moving from', address],
  ['Step 3. Please tell us where you are moving to', address],
  ['Step 4. Please tell us when you would like to move', date],
  ['Step 5. Are there additional services you may need?', () => several('Select Services', 'Corp Service')],
  ['Step 6. Do you have any special items?', () => several('Select Items', 'Special Items')],
  ['Step 7. Is there anything else that may affect your move?', area],
  [
    'Step 8. Please take pictures by room of all items you would like moved',
    () => [button({ text: 'Add Room', icon: 'plus', run: form.addRoom }, 'wide'), addPhotos()],
  ],
  [
    'Step 9. Thanks for your time. Now please submit your details',
    () => [text('Your Reference Number'), button({ text: 'Send Survey', run() {} }, 'wide')],
  ],
];
