/*
 * Describes the pages of the survey as a list of headings and functions that build the content.
 * `surveyState.step` is the index in this list and also the first part of each answer's key.
 * Fields read their value from `surveyState` when they are built, and pass changes back through
 * the form, which also opens the pickers and saves rooms and photos. The labels are part of the
 * keys, so they must be unique within a step.
 */
import { html, type TemplateResult } from 'lit';
import { button } from '#core/view/controls/commands';
import { dateInput, pickInput, switchInput, textInput } from '#core/view/controls/inputs';
import { translate } from '#session/language/translation';
import { clientSurveyForm as form, type PickListOptions, surveyState } from './clientSurveyForm';

/** The step is part of the key, because both addresses have fields with the same labels. */
const questionOf = (label: string): string => `${surveyState.step}/${label}`;

/**
 * Connects a field with its answer. The key is worked out when the field is built, so a later
 * change still goes to the step for which the field was made. A question without an answer shows
 * an empty text.
 */
function answerOptions(label: string) {
  const question = questionOf(label);
  return { label, value: surveyState.answers[question] ?? '', onChange: (text: string) => form.answer(question, text) };
}

/**
 * Translates only the value that is shown. The answer in `surveyState` stays as the picker
 * returned it.
 */
const translatedOptions = (label: string) => ({ label, value: translate(answerOptions(label).value) });

const textField = (label: string) => textInput(answerOptions(label));
/**
 * Steps 5, 6 and 7 share this label, but their answers are kept apart as "5/Details", "6/Details"
 * and "7/Details".
 */
const detailsField = () => textInput({ ...answerOptions('Details'), lines: 6 });

const pickListField = (label: string, codes: PickListOptions) =>
  pickInput({ ...translatedOptions(label), onClick: () => form.lookup(questionOf(label), codes) });

/**
 * The form splits `choices` at the commas, so a choice can't contain a comma itself.
 */
const choiceField = (label: string, choices: string) =>
  pickInput({ ...translatedOptions(label), onClick: () => form.lookupAction(questionOf(label), choices) });
const paragraph = (sentence: string) => html`<p>${translate(sentence)}</p>`;

const detailsFieldWithPickList = (buttonText: string, kind: string) => [
  detailsField(),
  button(
    {
      text: buttonText,
      // The picked entries are joined with commas and replace the whole text of the field,
      // including what was typed before.
      run: () => form.lookup(questionOf('Details'), { kind, result: 'cdesc', multiple: true }),
    },
    'wide',
  ),
];

/**
 * A photo is stored with the selected room, so the button stays disabled until a room is selected.
 */
const photosButton = () =>
  button({ text: 'Add Photos', icon: 'camera', enabled: !!form.rooms.selected, run: form.addPhoto }, 'wide');

const personStep = () => [
  pickListField('Your Title', { kind: 'Title', line: 'ccode', result: 'ccode' }),
  ...['Your First Name', 'Your Last Name'].map(textField),
  textInput({ ...answerOptions('Your Email Address'), type: 'email' }),
  textInput({ ...answerOptions('Your Mobile Number'), type: 'tel' }),
  choiceField('Your Preferred Contact Method', 'Email,Mobile'),
  choiceField('Your Preferred Contact Time', 'Morning,Afternoon,Evening'),
];

/**
 * Serves both the old and the new address. The city, for example, is stored as "2/City" in one
 * step and as "3/City" in the other.
 */
const addressStep = () => [
  ...['Address Line 1', 'Address Line 2', 'City'].map(textField),
  pickListField('Country', { kind: 'Country', short: 'ccode', result: 'cdesc' }),
  pickListField('Property Type', { kind: 'Property Type', result: 'ccode' }),
  choiceField('Bedrooms', '1,2,3,4,5,6,7,8,9,10,N/A'),
  choiceField('Floor', '1,2,3,4,5,6,7,8,9,10,10-15,15-20,>20,N/A'),
  choiceField('Stairs or Lift', 'Lift,Stairs,N/A'),
  choiceField('Distance can park from Entrance', '0-10m,10-20m,20-30m,30-40m,40-50m,>50m'),
  paragraph('Please add photos to help us understand the access to this address (if possible)'),
  photosButton(),
];

function dateStep(): TemplateResult[] {
  // The switch stores the texts "Yes" and "No". Before it is first used there is no answer, and it
  // shows as off without storing "No".
  const { label, value, onChange } = answerOptions('Is the Date Firm?:');
  return [
    dateInput(answerOptions('Date of Move:')),
    switchInput({ label, value: value === 'Yes', onChange: (isOn) => onChange(isOn ? 'Yes' : 'No') }),
  ];
}

const welcomeStep = () => [
  paragraph('Welcome to Tavu, the mobile tool for remote client surveys.'),
  paragraph('Please let us guide you through the survey process.'),
  html`<img src="include/tavu.svg" alt="" width="120" height="120">`,
];

/** The index in `surveySteps`. */
export const ROOM_STEP = 8;

/**
 * The order matters: the position of an entry is its step number, so moving one changes the keys
 * of its answers and may require a new `ROOM_STEP`. The contents are functions, so that each call
 * reads the current step and answers.
 */
export const surveySteps: [heading: string, content: () => unknown][] = [
  ['Welcome To Tavu', welcomeStep],
  ['Step 1. Please tell us about yourself', personStep],
  ['Step 2. Please tell us where you are moving from', addressStep],
  ['Step 3. Please tell us where you are moving to', addressStep],
  ['Step 4. Please tell us when you would like to move', dateStep],
  [
    'Step 5. Are there additional services you may need?',
    () => detailsFieldWithPickList('Select Services', 'Corp Service'),
  ],
  ['Step 6. Do you have any special items?', () => detailsFieldWithPickList('Select Items', 'Special Items')],
  ['Step 7. Is there anything else that may affect your move?', detailsField],
  [
    'Step 8. Please take pictures by room of all items you would like moved',
    () => [button({ text: 'Add Room', icon: 'plus', run: form.addRoom }, 'wide'), photosButton()],
  ],
  [
    'Step 9. Thanks for your time. Now please submit your details',
    () => [textField('Your Reference Number'), button({ text: 'Send Survey', run() {} }, 'wide')],
  ],
];
