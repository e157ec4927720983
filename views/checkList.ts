import '#styles/work/checkOff.css';
import { html, nothing } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import { button, toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { checkListForm } from '#forms/checkOff/checkListForm';
import { erroneousScans } from '#forms/checkOff/scanning/unmatched';
import { layout } from '#forms/checkOff/state/layout';
import { checkOffSettings, checkOffState } from '#forms/checkOff/state/screen';
import { translate } from '#session/language/translation';
import * as checkListSumTemplate from '#templates/checkOff/checkListSumTemplate';
import * as checkListTemplate from '#templates/checkOff/checkListTemplate';

const { checkList, checks, commands, scrollResetCount, selectItem, selectNumber, selectType, editType, edit } =
  checkListForm;

/** Every number of columns in the style sheet divides it. */
const BLOCK = 60;

const summary = () =>
  list('checkListSum', {
    rows: checks,
    template: checkListSumTemplate,
    onTap: selectType,
    onLongPress: editType,
    className: 'flush',
    emptyText: checkList.isLoaded ? 'No Check Off types exist' : '',
  });

const tiles = () =>
  list('checkList', {
    rows: checkList,
    template: checkListTemplate,
    onTap: selectItem,
    blockSize: BLOCK,
    emptyText: noItems,
    onLongPress: ({ tableID }) => edit(tableID),
    className: `flush fixedHeaders checkTiles check${layout.mode} ${checkOffState.isFineArt ? 'checkArt' : ''}`,
  });

const noItems = ['No Items', 'No Actual Inventory Items match the current search criteria'] as const;

const content = () => html`
  <div id="checkListScroller" class="pane">
    ${layout.isSummaryVisible ? summary() : nothing} ${tiles()}
  </div>`;

const scanLog = (scans: string) =>
  scans
    ? html`<section class="checkScans" tabindex="0"><h2>${translate('Erroneous Scan(s)')}</h2><p>${scans}</p></section>`
    : nothing;

const key = (text: string) =>
  button(
    { text, allowsDoubleTap: true, run: () => selectNumber(text) },
    text === 'C' && checkOffState.typedNumber ? 'danger' : '',
  );

const numberPad = () => html`
  <div class="checkPad" role="group" aria-label=${translate('Number')}>
    ${[...'12345C67890'].map(key)}
    <output>${checkOffState.typedNumber}_</output>
  </div>`;

export default page(
  checkListForm,
  { title: 'Check Off', forceTitle: true, needsJob: true, fillsScreen: true },
  () => html`
    ${toolbar(commands)} ${keyed(scrollResetCount.value, content())} ${scanLog(erroneousScans())}
    ${checkOffSettings.isPerEntry() ? nothing : numberPad()}`,
);
