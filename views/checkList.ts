import '#styles/work/checkOff.css';
import { html, nothing } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import { button, toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { checkListForm } from '#forms/checkOff/checkListForm';
import { formatUnknownLabels } from '#forms/checkOff/scanning/unmatched';
import { checkOffLayout } from '#forms/checkOff/state/layout';
import { checkOffSettings, checkOffState } from '#forms/checkOff/state/screen';
import { translate } from '#session/language/translation';
import * as checkListSumTemplate from '#templates/checkOff/checkListSumTemplate';
import * as checkListTemplate from '#templates/checkOff/checkListTemplate';

const { checkList, checks, commands, scrollResetCount, selectItem, selectNumber, selectType, editCheck, edit } =
  checkListForm;

/**
 * The number of tiles that are drawn at once. It can be divided by each number of columns in the style sheet, so that
 * all rows are complete.
 */
const BLOCK_SIZE = 60;

/** The list of the job's inventory checks, such as "Loading", with the number of items that were found. */
const checkSummary = () =>
  list('checkListSum', {
    rows: checks,
    template: checkListSumTemplate,
    onTap: selectType,
    onLongPress: editCheck,
    className: 'flush',
    emptyText: checkList.isLoaded ? 'No Check Off types exist' : '',
  });

/** The items of the job as tiles. The crew taps a tile to tick an item that they have found. */
const itemTiles = () =>
  list('checkList', {
    rows: checkList,
    template: checkListTemplate,
    onTap: selectItem,
    blockSize: BLOCK_SIZE,
    emptyText: noItems,
    onLongPress: ({ tableID }) => edit(tableID),
    className: `flush fixedHeaders checkTiles check${checkOffLayout.mode} ${checkOffState.isFineArt ? 'checkArt' : ''}`,
  });

const noItems = ['No Items', 'No Actual Inventory Items match the current search criteria'] as const;

/** The part of the check-off page that scrolls: the list of the inventory checks, and the items. */
const scrollArea = () => html`
  <div id="checkListScroller" class="pane">
    ${checkOffLayout.isSummaryVisible ? checkSummary() : nothing} ${itemTiles()}
  </div>`;

/** Lists the scanned barcodes that belong to no item of the job. Without any, nothing is drawn. */
const unknownScans = (barcodes: string) =>
  barcodes
    ? html`<section class="checkScans" tabindex="0"><h2>${translate('Erroneous Scan(s)')}</h2><p>${barcodes}</p></section>`
    : nothing;

/** A key of the number pad on the check-off page. "C" deletes the typed number. */
const numberKey = (text: string) =>
  button(
    { text, allowsDoubleTap: true, run: () => selectNumber(text) },
    text === 'C' && checkOffState.typedNumber ? 'danger' : '',
  );

/**
 * The number pad on the check-off page. The crew types the number of an item instead of searching for its tile. "C"
 * clears it.
 */
const numberPad = () => html`
  <div class="checkPad" role="group" aria-label=${translate('Number')}>
    ${[...'12345C67890'].map(numberKey)}
    <output>${checkOffState.typedNumber}_</output>
  </div>`;

/** The check-off page. The crew taps the items that they have found, scans their labels, or types their numbers. */
export default page(
  checkListForm,
  { title: 'Check Off', forceTitle: true, needsJob: true, fillsScreen: true },
  () => html`
    ${toolbar(commands)} ${keyed(scrollResetCount.value, scrollArea())} ${unknownScans(formatUnknownLabels())}
    ${checkOffSettings.hasCheckPerDiaryEntry() ? nothing : numberPad()}`,
);
