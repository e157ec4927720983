import { createCodes } from '../createRows';

const common = 'rp;Job;text;{rnumber}';
const signed = 'signatures;;text;both';
const volumes = 'showvolume;;text;Yes';
const conditions = 'extrainventoryfields;;text;OrgCondition,PackMethod';
const arrivals = 'extrainventoryfields;;text;OrgCondition,DestCondition\nshowvoideditems;;text;No';
const inventory = (kind: string) =>
  [
    common,
    `inventactest;Inventory;combo;Actual,Estimated,None;${kind}`,
    'group;Group By;combo;Room,Destination,None;Room',
    'addinventorysummary;;text;Yes',
  ].join('\n');

/** Reports that the device draws itself, with the lines of their forms. */
const own = createCodes(
  'dkReport',
  ['ccode', 'cdesc', 'cjobtypes'],
  [
    ['JobSummary', 'Job summary', `${inventory('Estimated')}\n${volumes}\n${signed}`],
    ['SurveySummary', 'Survey summary', inventory('Estimated')],
    ['ClientSignoff', 'Sign-off', `${common}\n${signed}\ninventactest;;text;Actual\nreviews;;text;JobFinish`],
    ['Docket', 'Docket', `${inventory('None')}\n${signed}\nshowprice;;text;Yes`],
    ['Quotation', 'Quotation', `${inventory('Estimated')}\n${signed}`],
    ['InventoryListing', 'Inventory', `${inventory('Estimated')}\n${volumes}`],
    ['InventoryListingActual', 'Inventory as packed', `${inventory('Actual')}\n${volumes}\n${conditions}\n${signed}`],
    [
      'InventoryListingCheckOff',
      'Checked items',
      `${common}\nchecktype;Check;combo;{checkTypes};\ninventactest;;text;Actual`,
    ],
    ['InsuranceListing', 'Values for the insurance', `${inventory('Estimated')}\nshowvalue;;text;Yes`],
    ['DeliveryReceipt', 'Delivery receipt', `${inventory('Actual')}\n${arrivals}\n${signed}`],
    ['StorageContract', 'Storage contract', `${common}\n${signed}`],
    ['Receipt', 'Receipt', `${common}\n${signed}`],
    ['CrewHours', 'Hours of the crew', `${common}\nsections;;text;job,timesheeting`],
    ['AppFeedback', 'Feedback about the app', 'rp;;text;feedback\nreviews;;text;TavuFeedback\nsignatures;;text;none'],
    [
      'ObjectCondition',
      'Condition of an object',
      `${common}\nobject;Object;text;{rcbarcode}\nphoto;;text;Yes\nsections;;text;job,object`,
    ],
  ],
).map((row) => ({ ...row, cvalue: 'Active' }));

/** Reports that the office makes and sends as a PDF. */
const fromOffice = createCodes(
  'Report',
  ['ccode', 'cdesc', 'cjobtypes', 'cvalue'],
  [
    ['InventoryPDF', 'Inventory (made by the office)', common, 'Active'],
    ['LabelsObject', 'Object Label', 'nfrom;Object;text;{cnumber}', 'Active'],
  ],
);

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

export const reportCodes = [...own, ...fromOffice, ...paragraphs];
