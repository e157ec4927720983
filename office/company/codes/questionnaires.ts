/*
 * Builds the questionnaires of the practice company and their questions as rows of codes. One list
 * names the questionnaires; `createQuestions` turns each set of questions into rows and ties them
 * to a questionnaire by writing its code into `cdefault`. That text is the only link between the
 * two, so a code has to be changed in both places. The same column can mean different things in
 * the two kinds of rows: `cex` is "Day" in a questionnaire, but the kind of answer in a question.
 * At the end all rows are joined in one flat array, which becomes part of the table `Code`.
 */
import { createCodes, type OfficeRow } from '../createRows';

/**
 * A questionnaire with "Day" is answered for a day, and with "y" several times a day if necessary. The one with
 * "Inventory" is for an item, and all others are for a job.
 */
const questionnaires = createCodes(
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

/**
 * The parts are read by position, so a question with choices but no kind of answer needs an empty
 * text between them, as in `'DayKeys', 'Where are the keys?', '', 'Key box,With the driver'`. The
 * choices are one text, separated by commas, so a single choice can't contain a comma.
 */
type Question = [code: string, text: string, answerKind?: string, choices?: string, otherValues?: OfficeRow];

/**
 * Creates the rows in two steps: `createCodes` fills the four columns that all questions share,
 * then each row gets its questionnaire and its own extra columns. A kind or choices that are left
 * out become empty texts. The code of a question must differ from those in all other
 * questionnaires too, because the test of the company compares only the type and the code, not
 * `cdefault`.
 */
export const createQuestions = (questionnaire: string, questions: Question[]): OfficeRow[] =>
  createCodes(
    'Rating',
    ['ccode', 'cdesc', 'cex', 'cprogram'],
    questions.map(([code, text, answerKind = '', choices = '']) => [code, text, answerKind, choices]),
  ).map((row, index) => {
    // The extra columns are found by the position of the row, so this relies on one row for each
    // question, in the same order. They are spread last and therefore win over the columns set
    // before. For "VehicleNumber", `cprogramtype: 'cnumber'` is added to the row; most questions
    // have no fifth part, and spreading `undefined` adds nothing.
    const [, , , , otherValues] = questions[index]!;
    return { ...row, cdefault: questionnaire, ...otherValues };
  });

/**
 * Shared by several questions. It is spread into a new object where a question needs further
 * columns as well, as in "JobParking", and is itself never changed.
 */
const withPhotos = { ciscomment: 'Y' };
/**
 * The answer in brackets has to be spelled like one of the choices of the question. All questions
 * that use this constant offer "Yes,No"; "VehicleDamage" asks the other way round and so has
 * "Conditional (Yes)" instead.
 */
const withCommentForNo = { ckeyaction: 'Conditional (No)' };

/** The first question selects the vehicle that all others are about. */
const vehicleCheck = createQuestions('VehicleCheck', [
  ['VehicleNumber', 'Vehicle', 'lookup', 'Vehicle', { cprogramtype: 'cnumber' }],
  ['VehicleOutside', 'Around the vehicle', 'Heading'],
  ['VehicleTyres', 'Are the tyres in order?', 'radio', 'Yes,No', withCommentForNo],
  ['VehicleLights', 'Do all lights work?', 'radio', 'Yes,No', withCommentForNo],
  ['VehicleDamage', 'Is there new damage?', 'radio', 'Yes,No', { ...withPhotos, ckeyaction: 'Conditional (Yes)' }],
  ['VehicleInside', 'On board', 'Heading'],
  ['VehicleKilometres', 'Reading of the odometer', 'numeric'],
  ['VehicleBlankets', 'Blankets on board', '', '20,40,60,80'],
  ['VehicleStraps', 'Straps and dollies on board', 'toggle'],
]);

/**
 * "DayKeys" and "DayFuel" have choices without a kind of answer. The empty kind is a valid one
 * here, and the test of the company looks up its input like that of any other kind.
 */
const endOfDay = createQuestions('EndOfDay', [
  ['DayVehicle', 'Is the vehicle clean and locked?', 'radio', 'Yes,No', withCommentForNo],
  ['DayKeys', 'Where are the keys?', '', 'Key box,With the driver'],
  ['DayFuel', 'Fuel in the tank', '', 'Full,Half,Nearly empty'],
  ['DayTime', 'Back at the depot', 'time'],
  ['DayNotes', 'What should the office know?', 'Editor'],
]);

/**
 * "PianoFloors" depends on "JobPiano": `ccondparent` holds the code of that question and
 * `ccondanswers` the answer that matters. If "JobPiano" or its choice "Yes" is renamed, both have
 * to be changed here as well. The choices are amounts, not numbers of floors: two floors at 60
 * each are "120".
 */
const jobChecklist = createQuestions('JobChecklist', [
  ['JobHeadAccess', 'The way in', 'Heading'],
  ['JobParking', 'Is the parking place free?', 'radio', 'Yes,No', { ...withCommentForNo, ...withPhotos }],
  ['JobFloors', 'Are floors and doors covered?', 'radio', 'Yes,No', withCommentForNo],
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

/**
 * The report "ClientSignoff" names this questionnaire in its parameter `reviews`, so its code
 * can't be changed here alone.
 */
const jobFinish = createQuestions('JobFinish', [
  ['FinishRooms', 'Did you look into every room and cupboard?', 'radio', 'Yes,No', withCommentForNo],
  // This question is answered with a photo.
  [
    'FinishPhoto',
    'Photo of the truck as it leaves',
    'Comments',
    '',
    { ...withPhotos, ccomments: 'Photo of the truck as it leaves' },
  ],
]);

/**
 * The order matters: what stands above "HandoverSign" belongs to what is signed, and what stands
 * below doesn't. A question moved across that line changes what the signature covers.
 */
const handover = createQuestions('Handover', [
  [
    'HandoverText',
    'Handover',
    'Heading',
    '',
    { ccomments: 'Lantern Removals has done the work of this visit, but for what is noted here.' },
  ],
  ['HandoverNotes', 'What is missing or damaged?', 'Editor', '', withPhotos],
  ['HandoverSign', 'Signature', 'Signature'],
  // The name is below the signature, as on paper. There it isn't part of what is signed, so it can be entered later.
  ['HandoverName', 'Name of the person who signs', 'textbox'],
]);

/**
 * Of all questionnaires, only "ItemCheck" has a sixth value in its row, "Inventory" in
 * `ckeyaction`. These questions are tied to an item through that row; nothing in the questions
 * themselves says so.
 */
const itemCheck = createQuestions('ItemCheck', [
  ['ItemWorks', 'Was it seen to work?', 'radio', 'Yes,No,Not tried'],
  ['ItemMarks', 'Marks and scratches', 'Editor', '', withPhotos],
]);

/** This questionnaire has the rarer kinds of answers, such as card numbers and a button. */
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

/**
 * The text of "LoadNote" is in `ccomments`, while its second part is only a short title. The other
 * two questions need nothing but their kind of answer.
 */
const loadPlan = createQuestions('LoadPlan', [
  ['LoadNote', 'Note', 'Comments', '', { ccomments: 'Heavy pieces go against the front wall.' }],
  ['LoadSketch', 'Where the load stands', 'diagram truck'],
  ['LoadTotal', 'Total', 'Total'],
]);

/**
 * The rows are tied to the questionnaire by the code "Welcome", not by the name of this constant
 * or the prefix "Client" of the questions.
 */
const clientStart = createQuestions('Welcome', [
  ['ClientGoing', 'Have you shown us everything that goes?', 'radio', 'Yes,No'],
  ['ClientStays', 'What stays here?', 'textbox'],
  ['ClientValuables', 'Do you carry your valuables yourself?', 'radio', 'Yes,No'],
  ['ClientSign', 'Signature', 'Signature'],
]);

/**
 * "FeedbackAgain" carries the columns for a message to the office. `csendanswers` is "No", one of
 * the choices of the question, and `csendto` is "OFFICE", the code of the office's user account
 * among the people. Both texts must stay equal to their counterparts.
 */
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

/** These questions are in a report ("AppFeedback"), not on the page for questionnaires. */
const appFeedback = createQuestions('TavuFeedback', [
  ['AppLiked', 'How do you get on with the app?', 'radio', 'Well,So-so,Badly'],
  ['AppWords', 'What could be better?', 'Editor'],
]);

/**
 * A set of questions that isn't spread here doesn't get into the data. The position counts too:
 * the keys of codes are given by their order in the whole list, so a question inserted here moves
 * the `rowid` of all codes after it.
 */
export const questionnaireCodes = [
  ...questionnaires,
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
