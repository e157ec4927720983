/*
 * Draws the search page: a scan field at the top, then the matching objects as cards beside a list
 * of contents, and a bar of group commands while at least one row is ticked. Typed text goes
 * straight into `form.query`, and Enter and the button start the same `form.search`. The view
 * keeps no state of its own. It reads the results and the set of ticked IDs from the form at each
 * drawing.
 */
import { html, nothing } from 'lit';
import { button } from '#core/view/controls/commands';
import { scanInput } from '#core/view/controls/scanInput';
import { list } from '#core/view/lists/list';
import type { RowTemplate } from '#core/view/lists/listRow';
import { page } from '#core/view/pages/page';
import type { ReferenceData } from '#database/rows';
import { searchObjectForm as form } from '#forms/warehouse/search/searchObjectForm';
import { translate } from '#session/language/translation';
import * as objectsSearchTemplate from '#templates/warehouse/objectsSearchTemplate';
import * as objectTemplate from '#templates/warehouse/objectTemplate';
import { bottomBar, groupTickBox, rowButtons, tickHeading } from '#templates/warehouse/tickedRows';

/**
 * The tick boxes of the rows and the tick box list of the heading both depend on this test. If
 * they used different tests, the heading could tick rows that show no box.
 */
const canBeTicked = ({ ctype }: ReferenceData): boolean => ctype === 'Object';

/**
 * The two functions come after the spread, so they replace any `actions` and `expansion` of the
 * shared template.
 */
const template: RowTemplate<ReferenceData> = {
  ...objectsSearchTemplate,
  actions: (row) => (canBeTicked(row) ? groupTickBox(form.tickedObjectIds, [row.tableID], row.cnumber) : nothing),
  expansion: (row) => rowButtons(form.rowCommands(row)),
};

function objectCard(object: objectTemplate.ShownObject) {
  const { ctype: type, clastusedref: lastUse, ckeyaction: lastJobNumber } = object;
  // `clastusedref` only decides whether there is a last job. The number that the button opens
  // comes from `ckeyaction`. If either is empty, or the type isn't "Object", the text is empty and
  // the card has no button.
  const lastJob = type === 'Object' && lastUse ? lastJobNumber : '';
  const lastJobButton = lastJob
    ? rowButtons([{ text: 'Last Job', icon: 'truck', run: () => form.lastRef(lastJob) }])
    : nothing;
  return html`<div class="card">${objectTemplate.row(object)}${lastJobButton}</div>`;
}

/**
 * The heading receives only the IDs that can be ticked. With two objects and one container in the
 * contents, it gets two IDs, although the list shows three rows.
 */
const contentList = () => html`
  <div>
    ${tickHeading(
      'Contents / Action',
      form.tickedObjectIds,
      form.contents.rows.filter(canBeTicked).map(({ tableID }) => tableID),
    )}
    ${list('contentsList', { rows: form.contents, template, onTap: form.tap, emptyText: '' })}
  </div>`;

const searchResults = () => html`
  <div class="objectColumns">
    ${form.objects.rows.length ? html`<div id="searchObjectList">${form.objects.rows.map(objectCard)}</div>` : nothing}
    ${form.contents.rows.length ? contentList() : nothing}
  </div>`;

export default page(
  form,
  { title: 'Search', forceTitle: true },
  () => html`
    ${scanInput({
      id: 'searchObjectText',
      label: 'Search:',
      value: form.query.text,
      onInput: (text) => Object.assign(form.query, { text }),
      onEnter: () => form.search(),
      extraControl: button({ text: 'Search', icon: 'search', primary: true, run: () => form.search() }),
    })}
    ${form.objects.isLoaded ? searchResults() : html`<p class="empty">${translate('Scan or type an object, a container or a location.')}</p>`}
    ${form.tickedObjectIds.size ? bottomBar('searchObjectGroupTwo', form.tickedCommands) : nothing}`,
);
