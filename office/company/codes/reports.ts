/*
 * Defines the reports that can be created, and the paragraphs of text that go with them, as rows
 * of codes. The parameters of a report are a single text in the column `cjobtypes`, put together
 * from shared lines that are joined by line breaks. The reports of the app have the type
 * "dkReport", those of the office "Report", and the texts "Paragraph".
 */
import { createCodes } from '../createRows';

/*
 * The parameters of a report have a line each: "name;label;type;choices;value". The choices may be missing. The user
 * can change a parameter in a form before the report is created. Without a label, the form doesn't show the parameter,
 * such as "showvolume;;text;Yes". "{rnumber}" is replaced by the number of the current job.
 */

const jobParameter = 'rp;Job;text;{rnumber}';
/**
 * Four parts mean that the choices are missing, so "both" is the value. The report "AppFeedback"
 * sets the same parameter to "none" instead.
 */
const withSignatures = 'signatures;;text;both';
const withVolumes = 'showvolume;;text;Yes';
/**
 * Only semicolons separate the parts of a line, so the two names with a comma between them are one
 * value.
 */
const withConditions = 'extrainventoryfields;;text;OrgCondition,PackMethod';
/**
 * These are two parameters in one text, with the line break already between them.
 */
const withConditionsAfterMove = 'extrainventoryfields;;text;OrgCondition,DestCondition\nshowvoideditems;;text;No';

/**
 * Returns four lines, the first of which is the job, so a report that uses them must not add
 * `jobParameter` again. The type of the argument allows just the three choices of the combo, so
 * the preset value is always one of them: 'None' gives
 * "inventactest;Inventory;combo;Actual,Estimated,None;None".
 */
const createInventoryParameters = (defaultInventory: 'Actual' | 'Estimated' | 'None') =>
  [
    jobParameter,
    `inventactest;Inventory;combo;Actual,Estimated,None;${defaultInventory}`,
    'group;Group By;combo;Room,Destination,None;Room',
    'addinventorysummary;;text;Yes',
  ].join('\n');

/**
 * Placeholders such as "{checkTypes}" and "{rcbarcode}" have no dollar sign, so the template
 * strings leave them in the text to be replaced later. The line with "{checkTypes}" ends with a
 * semicolon because it has choices but an empty value. The `map` at the end makes every report
 * active, so a new line needs no value for that.
 */
const appReports = createCodes(
  'dkReport',
  ['ccode', 'cdesc', 'cjobtypes'],
  [
    ['JobSummary', 'Job summary', `${createInventoryParameters('Estimated')}\n${withVolumes}\n${withSignatures}`],
    ['SurveySummary', 'Survey summary', createInventoryParameters('Estimated')],
    [
      'ClientSignoff',
      'Sign-off',
      `${jobParameter}\n${withSignatures}\ninventactest;;text;Actual\nreviews;;text;JobFinish`,
    ],
    ['Docket', 'Docket', `${createInventoryParameters('None')}\n${withSignatures}\nshowprice;;text;Yes`],
    ['Quotation', 'Quotation', `${createInventoryParameters('Estimated')}\n${withSignatures}`],
    ['InventoryListing', 'Inventory', `${createInventoryParameters('Estimated')}\n${withVolumes}`],
    [
      'InventoryListingActual',
      'Inventory as packed',
      `${createInventoryParameters('Actual')}\n${withVolumes}\n${withConditions}\n${withSignatures}`,
    ],
    [
      'InventoryListingCheckOff',
      'Checked items',
      `${jobParameter}\nchecktype;Check;combo;{checkTypes};\ninventactest;;text;Actual`,
    ],
    ['InsuranceListing', 'Values for the insurance', `${createInventoryParameters('Estimated')}\nshowvalue;;text;Yes`],
    [
      'DeliveryReceipt',
      'Delivery receipt',
      `${createInventoryParameters('Actual')}\n${withConditionsAfterMove}\n${withSignatures}`,
    ],
    ['StorageContract', 'Storage contract', `${jobParameter}\n${withSignatures}`],
    ['Receipt', 'Receipt', `${jobParameter}\n${withSignatures}`],
    ['CrewHours', 'Hours of the crew', `${jobParameter}\nsections;;text;job,timesheeting`],
    ['AppFeedback', 'Feedback about the app', 'rp;;text;feedback\nreviews;;text;TavuFeedback\nsignatures;;text;none'],
    [
      'ObjectCondition',
      'Condition of an object',
      `${jobParameter}\nobject;Object;text;{rcbarcode}\nphoto;;text;Yes\nsections;;text;job,object`,
    ],
  ],
).map((row) => ({ ...row, cvalue: 'Active' }));

/**
 * "LabelsObject" has no parameter for a job: it starts from the number of an object.
 */
const officeReports = createCodes(
  'Report',
  ['ccode', 'cdesc', 'cjobtypes', 'cvalue'],
  [
    ['InventoryPDF', 'Inventory (made by the office)', jobParameter, 'Active'],
    ['LabelsObject', 'Object Label', 'nfrom;Object;text;{cnumber}', 'Active'],
  ],
);

/**
 * The endings "Quotation" and "Docket" are the codes of two reports above, so a renamed report
 * needs its paragraphs renamed too.
 */
const paragraphs = createCodes(
  'Paragraph',
  ['ccode', 'cdesc', 'ccomments'],
  [
    ['TavuReportHeader', 'Header', 'Lantern Removals\n1 Depot Way, Hallbrook HB1 4QT'],
    ['TavuReportFooter', 'Footer', 'Thank you for moving with us.'],
    ['TavuReportOpeningQuotation', 'Opening of a quotation', 'We are pleased to offer you the following removal:'],
    ['TavuReportClosingQuotation', 'End of a quotation', 'This offer holds for 30 days.'],
    ['TavuReportOpeningDocket', 'Opening of a docket', 'Please check the work below and sign.'],
    ['OnOurWay', 'We are on our way', 'We are on our way and will be with you in about 30 minutes.'],
  ],
);

/**
 * Codes have to be unique only within their type, so a paragraph may have the same code as a
 * report.
 */
export const reportCodes = [...appReports, ...officeReports, ...paragraphs];
