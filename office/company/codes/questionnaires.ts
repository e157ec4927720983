import { createCodes, type OfficeRow } from '../createRows';

const kinds = createCodes(
  'Rating Type',
  ['ccode', 'cdesc', 'cex', 'cprogram', 'cdefault', 'ckeyaction'],
  [
    ['VehicleCheck', 'Vehicle check', 'Day', 'y', 'car'],
    ['EndOfDay', 'End of day', 'Day', '', 'notes'],
    ['JobChecklist', 'Job checklist', '', '', 'checklist'],
    ['JobFinish', 'Job finished', '', '', 'finished'],
    ['Handover', 'Handover', '', '', 'edit'],
    ['ItemCheck', 'Item check', '', '', 'condition', 'Inventory'],
    ['Cover', 'Cover and payment', '', '', 'calculator'],
    ['LoadPlan', 'Load plan', '', '', 'truck'],
    ['Welcome', 'Before we start', '', '', 'people'],
    ['ClientFeedback', 'After the move', '', '', 'people'],
  ],
);

/** Key, question, kind of answer and choices; what is rarer follows as columns by name. */
type Question = [code: string, text: string, kind?: string, choices?: string, more?: OfficeRow];

export const createQuestions = (cdefault: string, list: Question[]): OfficeRow[] =>
  createCodes(
    'Rating',
    ['ccode', 'cdesc', 'cex', 'cprogram'],
    list.map(([code, text, kind = '', choices = '']) => [code, text, kind, choices]),
  ).map((row, place) => ({ ...row, cdefault, ...list[place]![4] }));

const photo = { ciscomment: 'Y' };
const whyNot = { ckeyaction: 'Conditional (No)' };

/** The vehicle comes first: everything below is about the one chosen there. */
const vehicleCheck = createQuestions('VehicleCheck', [
  ['VehicleNumber', 'Vehicle', 'lookup', 'Vehicle', { cprogramtype: 'cnumber' }],
  ['VehicleOutside', 'Around the vehicle', 'Heading'],
  ['VehicleTyres', 'Are the tyres in order?', 'radio', 'Yes,No', whyNot],
  ['VehicleLights', 'Do all lights work?', 'radio', 'Yes,No', whyNot],
  ['VehicleDamage', 'Is there new damage?', 'radio', 'Yes,No', { ...photo, ckeyaction: 'Conditional (Yes)' }],
  ['VehicleInside', 'On board', 'Heading'],
  ['VehicleKilometres', 'Reading of the odometer', 'numeric'],
  ['VehicleBlankets', 'Blankets on board', '', '20,40,60,80'],
  ['VehicleStraps', 'Straps and dollies on board', 'toggle'],
]);

const endOfDay = createQuestions('EndOfDay', [
  ['DayVehicle', 'Is the vehicle clean and locked?', 'radio', 'Yes,No', whyNot],
  ['DayKeys', 'Where are the keys?', '', 'Key box,With the driver'],
  ['DayFuel', 'Fuel in the tank', '', 'Full,Half,Nearly empty'],
  ['DayTime', 'Back at the depot', 'time'],
  ['DayNotes', 'What should the office know?', 'Editor'],
]);

const jobChecklist = createQuestions('JobChecklist', [
  ['JobHeadAccess', 'The way in', 'Heading'],
  ['JobParking', 'Is the parking place free?', 'radio', 'Yes,No', { ...whyNot, ...photo }],
  ['JobFloors', 'Are floors and doors covered?', 'radio', 'Yes,No', whyNot],
  ['JobHeadGoods', 'The goods', 'Heading'],
  ['JobPiano', 'Is there a piano?', 'radio', 'Yes,No'],
  [
    'PianoFloors',
    'What do its floors cost, at 60 each?',
    '',
    '0,60,120',
    { ccondparent: 'JobPiano', ccondanswers: 'Yes' },
  ],
  [
    'JobFragile',
    'Value of the most fragile piece',
    'valuation',
    '',
    { ccomments: 'Up to 500;Over 500[Call the office first|I called]' },
  ],
  ['JobStart', 'Work begins on', 'date'],
  ['JobWords', 'Anything else', 'textbox'],
]);

const jobFinish = createQuestions('JobFinish', [
  ['FinishRooms', 'Did you look into every room and cupboard?', 'radio', 'Yes,No', whyNot],
  // The photo is the answer.
  [
    'FinishPhoto',
    'Photo of the truck as it leaves',
    'Comments',
    '',
    { ...photo, ccomments: 'Photo of the truck as it leaves' },
  ],
]);

const handover = createQuestions('Handover', [
  [
    'HandoverText',
    'Handover',
    'Heading',
    '',
    { ccomments: 'Lantern Removals has done the work of this visit, but for what is noted here.' },
  ],
  ['HandoverNotes', 'What is missing or damaged?', 'Editor', '', photo],
  ['HandoverSign', 'Signature', 'Signature'],
  // Under the signature, as on paper: what is filled in there later is none of what was signed.
  ['HandoverName', 'Name of the person who signs', 'textbox'],
]);

const itemCheck = createQuestions('ItemCheck', [
  ['ItemWorks', 'Was it seen to work?', 'radio', 'Yes,No,Not tried'],
  ['ItemMarks', 'Marks and scratches', 'Editor', '', photo],
]);

const cover = createQuestions('Cover', [
  [
    'CoverNote',
    'Your cover',
    'Heading',
    '',
    { ccomments: 'For {removal.rname}, {today}.<br>Your branch: {branch.cdesc}' },
  ],
  ['CoverPieces', 'Pieces worth more than 500', 'number'],
  ['CoverFrom', 'The cover begins', 'date & time'],
  ['CoverBranch', 'Branch that looks after claims', 'lookup', 'Branch'],
  ['CoverHead', 'Card', 'Heading', '', { ccomments: 'Only the last four digits are kept.' }],
  ['CoverCard', 'Card number', 'Credit Card No'],
  ['CoverExpiry', 'Valid until', 'Credit Card Exp'],
  ['CoverCode', 'Security code', 'Credit Card CSC'],
  ['CoverSend', 'All done?', 'Button', 'Hand in', { csendanswers: 'sync' }],
]);

const loadPlan = createQuestions('LoadPlan', [
  ['LoadNote', 'Note', 'Comments', '', { ccomments: 'Heavy pieces go against the front wall.' }],
  ['LoadSketch', 'Where the load stands', 'diagram truck'],
  ['LoadTotal', 'Total', 'Total'],
]);

const clientStart = createQuestions('Welcome', [
  ['ClientGoing', 'Have you shown us everything that goes?', 'radio', 'Yes,No'],
  ['ClientStays', 'What stays here?', 'textbox'],
  ['ClientValuables', 'Do you carry your valuables yourself?', 'radio', 'Yes,No'],
  ['ClientSign', 'Signature', 'Signature'],
]);

const clientFeedback = createQuestions('ClientFeedback', [
  ['FeedbackCrew', 'How did you like the crew?', 'radio', 'Very good,Good,Fair,Poor'],
  [
    'FeedbackAgain',
    'Would you move with us again?',
    'radio',
    'Yes,No',
    { csendmessage: 'Yes', csendanswers: 'No', csendtype: 'Message', csendto: 'OFFICE' },
  ],
  ['FeedbackWords', 'What could be better?', 'Editor'],
  ['FeedbackSign', 'Signature', 'Signature'],
]);

/** Asked in a report, not on the review screens. */
const appFeedback = createQuestions('TavuFeedback', [
  ['AppLiked', 'How do you get on with the app?', 'radio', 'Well,So-so,Badly'],
  ['AppWords', 'What could be better?', 'Editor'],
]);

export const questionnaireCodes = [
  ...kinds,
  ...vehicleCheck,
  ...endOfDay,
  ...jobChecklist,
  ...jobFinish,
  ...handover,
  ...itemCheck,
  ...cover,
  ...loadPlan,
  ...clientStart,
  ...clientFeedback,
  ...appFeedback,
];
