/*
 * Checks the marks of list rows and the action sheet through the combined `lists` object. The
 * selected rows are kept in module variables that outlast a test, so each marking test makes rows
 * of its own and compares only their marks.
 */
import { expect, test } from 'vitest';
import { sheetAnswers } from '../layers/actionSheet';
import { DataSource } from './dataSource';
import { lists } from './lists';

/** As much of an element as the marks need. */
function makeRow() {
  const marks = new Set<string>();
  // `searchListSelect` and `searchListClear` touch nothing of a row but its `classList`.
  const classList = {
    add: (...names: string[]) => names.forEach((name) => void marks.add(name)),
    remove: (...names: string[]) => names.forEach((name) => void marks.delete(name)),
  };
  return { marks, item: { classList } as unknown as HTMLElement };
}

const SELECTED = new Set(['listview-selected', 'listview-fullSelect']);
const RETAINED = new Set(['listview-fullRetain']);

test('the mark moves with the taps, and a second list has a mark of its own', () => {
  const [first, second, other] = [makeRow(), makeRow(), makeRow()];
  lists.searchListSelect(first);
  // A second tap on the same row takes its marks off before it adds them again; in the reverse
  // order the row would end up unmarked.
  lists.searchListSelect(first);
  expect(first.marks).toEqual(SELECTED);
  lists.searchListSelect(other, { alternate: true });
  lists.searchListSelect(second);
  expect([first.marks, second.marks, other.marks]).toEqual([new Set(), SELECTED, SELECTED]);
  expect(lists.getSelected()).toBe(second.item);
  lists.searchListClear();
  expect([second.marks, lists.getSelected()]).toEqual([new Set(), undefined]);
});

test('a row left behind keeps the mark of a chosen one until it is tapped again', () => {
  const [first, second] = [makeRow(), makeRow()];
  lists.searchListSelect(first, { retain: true });
  lists.searchListSelect(second, { retain: true });
  expect([first.marks, second.marks]).toEqual([RETAINED, SELECTED]);
  // `first` loses its retained mark as it is selected again, while `second` gets one as it is
  // left.
  lists.searchListSelect(first, { retain: true });
  expect([first.marks, second.marks]).toEqual([SELECTED, RETAINED]);
});

test.each([
  ['the usual ones', { addCancel: true }, ['Yes', 'No', 'NA', 'Cancel']],
  ['those given, empty ones too', { defaultAnswers: 'A,,"<b>' }, ['A', '', '"<b>']],
  ["the code's own", { defaultAnswers: 'A', code: 'Floor' }, ['Dry', 'Wet']],
  ['those given, for a code without any', { defaultAnswers: 'A', code: 'Wall' }, ['A']],
])('the action sheet offers %s', (_, params, answers) => {
  // "Floor" brings answers of its own, which win over `defaultAnswers`; the empty `cprogram` of
  // "Wall" falls back to them.
  const codeList = new DataSource<{ cdesc: string; cprogram: string }>();
  lists.setList(codeList, [
    { cdesc: 'Wall', cprogram: '' },
    { cdesc: 'Floor', cprogram: 'Dry,Wet' },
  ]);
  lists.setActionSheet({ ...params, codeList });
  expect(sheetAnswers()).toEqual(answers);
});

test('an answer closes the sheet before it is handled: the next question may follow at once', () => {
  const heard: string[] = [];
  lists.setActionSheet({
    call(answer) {
      heard.push(answer);
      if (answer === 'No') lists.setActionSheet({ defaultAnswers: 'Why', call: (why) => heard.push(why) });
    },
  });
  // The handler opens the second sheet while this call is still running, so closing afterwards
  // would shut the new sheet.
  lists.actionCall('No');
  expect(lists.isActionSheetOpen()).toBe(true);
  // The second sheet's handler hears this, though its only listed answer is "Why".
  lists.actionCall('Cancel');
  expect([heard, lists.isActionSheetOpen()]).toEqual([['No', 'Cancel'], false]);
});
