import { batch, signal, untracked } from '@preact/signals-core';
import { applyDiaryMode } from '#core/media/stored/fileSaver';
import { chooseDiaryEntry } from '#core/navigation/chooseDiaryEntry';
import { barcode } from '#core/toolkit/barcode/barcode';
import type { Command } from '#core/view/controls/commands';
import { choose } from '#core/view/dialogs/actionSheet';
import { attempt } from '#core/view/dialogs/attempt';
import { DataSource } from '#core/view/lists/dataSource';
import type { PageEvent } from '#core/view/pages/page';
import type { CheckSummary } from '#records/items/checks/checkCounts';
import { remcost } from '#records/items/remcost';
import { isFineArt } from '#records/jobs/fineArt';
import { addCheck, editType, selectType } from './checking/checks';
import { updateSingleStatus } from './checking/entryTicks';
import { selectItem } from './checking/selectItem';
import { addBlank } from './items/addItems';
import { openItemEditor } from './items/itemActions';
import { createScanReceiver } from './scanning/scan';
import { checkOffData } from './state/checkResults';
import { checkOffSummary } from './state/counts';
import { layout } from './state/layout';
import type { CheckOffLine } from './state/line';
import {
  checkList,
  closeCheckOff,
  openCheckOff,
  reloadAndUpdateTotals,
  reloadLines,
  updateScreen,
} from './state/lines';
import { activeEntryId, checkOffSettings, checkOffState, getCheckIndex } from './state/screen';

const checks = new DataSource<CheckSummary>({ key: (check) => check.checkIndex, group: { by: () => '' } });

/** Goes up when the tiles are to be seen from their beginning. */
const scrollResetCount = signal(0);

function narrowFromTop(choice: Parameters<typeof updateScreen>[0]): void {
  batch(() => {
    updateScreen(choice);
    scrollResetCount.value++;
  });
}

const methodName = (method?: string): string => (method === undefined ? 'All' : method || 'Blank');

async function selectDestination(): Promise<void> {
  const methods = [undefined, ...new Set(checkOffData.lines.map(({ rcto }) => rcto))];
  const answer = await choose(methods.map((method) => ({ text: methodName(method), method })));
  if (answer) narrowFromTop({ method: answer.method });
}

/** A key of the number pad: a digit, or "C". */
const selectNumber = (key: string): void =>
  narrowFromTop({ typedNumber: key === 'C' ? '' : checkOffState.typedNumber + key });

const commands: Command[] = [
  { text: 'Method', caption: () => methodName(checkOffState.method), icon: 'filter', run: selectDestination },
  { text: 'Add', caption: 'Check', icon: 'checklist', run: addCheck },
  { text: 'Add', caption: 'Items', icon: 'plus', run: addBlank },
  {
    text: 'Scan',
    caption: 'Barcode',
    icon: 'barcode',
    visible: barcode.useLargeButton,
    run: () => barcode.setStatus(),
  },
  {
    text: () => (checkOffState.hideChecked ? 'Show' : 'Hide'),
    caption: 'Checked',
    icon: () => (checkOffState.hideChecked ? 'unticked' : 'ticked'),
    run: () => narrowFromTop({ hideChecked: !checkOffState.hideChecked }),
  },
  { text: 'Grid', caption: 'Size', icon: layout.icon, run: layout.next },
  {
    text: () => (layout.isSummaryVisible ? 'Hide' : 'Show'),
    caption: 'Checks',
    icon: () => (layout.isSummaryVisible ? 'sort' : 'down'),
    run: () => Object.assign(layout, { isSummaryVisible: !layout.isSummaryVisible }),
  },
];

function showSummary(): void {
  const rows = checkOffSummary.value;
  const atWork = checkOffSettings.isPerEntry()
    ? rows.find(({ checkDiary }) => checkDiary === activeEntryId())
    : rows[checkOffState.num - 1];
  untracked(() => {
    checks.set(rows);
    checks.select(atWork);
  });
}

/** The crew ticks the job's inventory off, check by check. */
export const checkListForm = {
  checkList,
  checks,
  commands,
  scrollResetCount,
  getCheckIndex,
  get: reloadLines,
  selectItem: (line: CheckOffLine) => selectItem(line),
  selectNumber,
  selectType,
  editType,
  edit: openItemEditor,
  updateSingleStatus,

  async show(event: PageEvent): Promise<void> {
    const { visit } = event;
    const isDiary = applyDiaryMode(event);
    // Where each diary entry is a check, none can be chosen without the summary.
    if (checkOffSettings.isPerEntry()) layout.isSummaryVisible = true;
    const ready = Promise.all([isFineArt(true), checkOffSettings.isPerEntry() && chooseDiaryEntry()]);
    const opened = visit.throwIfEnded(ready).then(([isFineArt]) => openCheckOff({ isDiary, isFineArt }));
    barcode.enable(visit, createScanReceiver(visit, opened));
    visit.addEffect(showSummary);
    visit.on('itemCheckedAtEntry', (request) => attempt('Check Off', () => updateSingleStatus(request)));
    visit.on('syncReceived', () => reloadAndUpdateTotals().catch(remcost.err));
    await opened;
  },

  hide: closeCheckOff,
};
