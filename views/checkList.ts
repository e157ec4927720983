/*
 * Draws the check-off screen: a toolbar, a scrolling area with an optional summary by type above
 * the item tiles, the erroneous scans and a number pad. Taps go to the functions of checkListForm,
 * while the layout, settings and state modules decide which parts appear and how the tiles are
 * styled.
 */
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

/**
 * Taken from the form once, when the module loads. The form must therefore change these lists in
 * place rather than replace them, and the functions must work without "this".
 */
const { checkList, checks, commands, scrollResetCount, selectItem, selectNumber, selectType, editCheck, edit } =
  checkListForm;

/** A multiple of each number of columns in the style sheet, so that all rows of tiles are complete. */
const BLOCK_SIZE = 60;

const checkSummary = () =>
  list('checkListSum', {
    rows: checks,
    template: checkListSumTemplate,
    onTap: selectType,
    onLongPress: editCheck,
    className: 'flush',
    emptyText: checkList.isLoaded ? 'No Check Off types exist' : '',
  });

/**
 * noItems is declared further down. That works because this function first runs on a render, after
 * the whole module has been evaluated.
 */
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

const scrollArea = () => html`
  <div id="checkListScroller" class="pane">
    ${checkOffLayout.isSummaryVisible ? checkSummary() : nothing} ${itemTiles()}
  </div>`;

/**
 * An empty text leaves out the whole section, heading included.
 */
const unknownScans = (barcodes: string) =>
  barcodes
    ? html`<section class="checkScans" tabindex="0"><h2>${translate('Erroneous Scan(s)')}</h2><p>${barcodes}</p></section>`
    : nothing;

/** "C" deletes the typed number. */
const numberKey = (text: string) =>
  button(
    { text, allowsDoubleTap: true, run: () => selectNumber(text) },
    text === 'C' && checkOffState.typedNumber ? 'danger' : '',
  );

/**
 * The string is spread into eleven single keys in this order, with "C" between 5 and 6. The
 * underscore stands behind the typed digits like a cursor: after 1 and 2 the output reads "12_".
 */
const numberPad = () => html`
  <div class="checkPad" role="group" aria-label=${translate('Number')}>
    ${[...'12345C67890'].map(numberKey)}
    <output>${checkOffState.typedNumber}_</output>
  </div>`;

/**
 * A new scrollResetCount value makes keyed discard the scroll area and build it afresh, so it
 * starts at the top again. Without a change of the count, a render keeps the elements and their
 * scroll position.
 */
export default page(
  checkListForm,
  { title: 'Check Off', forceTitle: true, needsJob: true, fillsScreen: true },
  () => html`
    ${toolbar(commands)} ${keyed(scrollResetCount.value, scrollArea())} ${unknownScans(formatUnknownLabels())}
    ${checkOffSettings.hasCheckPerDiaryEntry() ? nothing : numberPad()}`,
);
