import { batch, signal, untracked } from '@preact/signals-core';
import { isFineArt } from '#core/app/fineArt';
import { worksOnEntry } from '#core/media/stored/keeper';
import { chooseVisit } from '#core/navigation/chooseVisit';
import { barcode } from '#core/toolkit/barcode/barcode';
import type { Command } from '#core/view/controls/commands';
import { choose } from '#core/view/layers/actionSheet';
import { attempt } from '#core/view/layers/attempt';
import { DataSource } from '#core/view/lists/dataSource';
import type { PageEvent } from '#core/view/pages/page';
import type { CheckSummary } from '#records/items/checks/checkCounts';
import { remcost } from '#records/items/remcost';
import { add, editType, selectType } from './checking/checks';
import { selectItem } from './checking/selectItem';
import { updateSingleStatus } from './checking/visitTicks';
import { addBlank } from './items/addItems';
import { edit } from './items/itemActions';
import { scanner } from './scanning/scan';
import { summary } from './state/counts';
import { layout } from './state/layout';
import type { Line } from './state/line';
import { checkList, close, get, goodsChanged, narrow, open } from './state/lines';
import { stock } from './state/marks';
import { checkEntry, getCheckIndex, screen, uses } from './state/screen';

const checks = new DataSource<CheckSummary>({ key: (check) => check.checkIndex, group: { by: () => '' } });

/** Goes up when the tiles are to be seen from their beginning. */
const viewNumber = signal(0);

function narrowFromTop(choice: Parameters<typeof narrow>[0]): void {
  batch(() => {
    narrow(choice);
    viewNumber.value++;
  });
}

const methodName = (method?: string): string => (method === undefined ? 'All' : method || 'Blank');

async function selectDestination(): Promise<void> {
  const methods = [undefined, ...new Set(stock.lines.map(({ rcto }) => rcto))];
  const answer = await choose(methods.map((method) => ({ text: methodName(method), method })));
  if (answer) narrowFromTop({ method: answer.method });
}

/** A key of the number pad: a digit, or "C". */
const selectNumber = (key: string): void => narrowFromTop({ numberPick: key === 'C' ? '' : screen.numberPick + key });

const commands: Command[] = [
  { text: 'Method', caption: () => methodName(screen.method), icon: 'filter', run: selectDestination },
  { text: 'Add', caption: 'Check', icon: 'checklist', run: add },
  { text: 'Add', caption: 'Items', icon: 'plus', run: addBlank },
  { text: 'Scan', caption: 'Barcode', icon: 'barcode', shown: barcode.useLargeButton, run: () => barcode.setStatus() },
  {
    text: () => (screen.hideChecked ? 'Show' : 'Hide'),
    caption: 'Checked',
    icon: () => (screen.hideChecked ? 'unticked' : 'ticked'),
    run: () => narrowFromTop({ hideChecked: !screen.hideChecked }),
  },
  { text: 'Grid', caption: 'Size', icon: layout.icon, run: layout.next },
  {
    text: () => (layout.showsChecks ? 'Hide' : 'Show'),
    caption: 'Checks',
    icon: () => (layout.showsChecks ? 'sort' : 'down'),
    run: () => Object.assign(layout, { showsChecks: !layout.showsChecks }),
  },
];

function showSummary(): void {
  const rows = summary.value;
  const atWork = uses.visits() ? rows.find(({ checkDiary }) => checkDiary === checkEntry()) : rows[screen.num - 1];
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
  viewNumber,
  getCheckIndex,
  get,
  selectItem: (line: Line) => selectItem(line),
  selectNumber,
  selectType,
  editType,
  edit,
  updateSingleStatus,

  async show(event: PageEvent): Promise<void> {
    const { visit } = event;
    const isDiary = worksOnEntry(event);
    // Where each diary entry is a check, none can be chosen without the summary.
    if (uses.visits()) layout.showsChecks = true;
    const ready = Promise.all([isFineArt(true), uses.visits() && chooseVisit()]);
    const opened = visit.keep(ready).then(([isFineArt]) => open({ isDiary, isFineArt }));
    barcode.enable(visit, scanner(visit, opened));
    visit.follow(showSummary);
    visit.on('visitItemChecked', (request) => attempt('Check Off', () => updateSingleStatus(request)));
    visit.on('syncReceived', () => goodsChanged().catch(remcost.err));
    await opened;
  },

  hide: close,
};
