/*
 * Builds the help texts of the app as rows of one type, "Help". Short tips, longer articles and
 * the help for single pages differ in `ckeyaction`, which is added after the rows are created.
 * Tips and articles are then numbered together, while the page help keeps the codes it comes with.
 */
import { createCodes } from '../createRows';
import { pageHelp } from './pageHelp';

const tips = createCodes(
  'Help',
  ['cdesc', 'cprogram', 'ccomments'],
  [
    ['Scan a label to find its item', 'Inventory', 'Works in every list with a barcode icon.'],
    ['Tap an item twice', 'Inventory', 'The second tap raises its quantity.'],
    [
      'No network? Go on working',
      'Sync',
      'Everything is kept on this device and sent as soon as the office can be reached.',
    ],
    ['Hold a row in Check Off', 'Check Off', 'You can then mark the item as missing.'],
    ['Your day in its order', 'Day', 'Open Today and press Next: you get from one task to the next.'],
  ],
).map((row) => ({ ...row, ckeyaction: 'HowTo' }));

/** The texts contain HTML, in which the office stores "<b>" as "&ltb&gt". */
const articles = createCodes(
  'Help',
  ['cdesc', 'cprogram', 'cmethod', 'ccomments'],
  [
    [
      'The working day',
      'First steps',
      'checklist',
      '&ltb&gtToday&lt/b&gt lists your tasks.\nA started task is yellow, a finished one green.\nA tap on its circle sets it by hand.',
    ],
    [
      'Taking an inventory',
      'At the customer',
      'items',
      'Choose a room, then tap what stands there.\nAt the survey you &ltb&gtestimate&lt/b&gt; at packing you count the &ltb&gtactual&lt/b&gt pieces.',
    ],
    [
      'Checking off',
      'At the customer',
      'ticked',
      'Tap each item when it is loaded, and again when it is delivered.\nThe line at the top tells what is still missing.',
    ],
    [
      'When things do not get through',
      'First steps',
      'sync',
      'The sync icon shows while changes wait.\nOpen &ltb&gtSync&lt/b&gt to see them and to send them now.',
    ],
  ],
).map((row) => ({ ...row, ckeyaction: 'Overview' }));

const pageHelpCodes = createCodes('Help', ['ccode', 'ccomments'], pageHelp).map((row) => ({
  ...row,
  ckeyaction: 'Page',
}));

/**
 * The number comes from the position in the joined list: the five tips are "HELP1" to "HELP5", and
 * the articles go on with "HELP6". A tip that is inserted therefore moves the codes of all entries
 * after it. Page help must stay outside this numbering, which would overwrite its `ccode`.
 */
export const helpCodes = [
  ...[...tips, ...articles].map((row, index) => ({ ...row, ccode: `HELP${index + 1}` })),
  ...pageHelpCodes,
];
