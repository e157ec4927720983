/*
 * Puts the sections of a job summary below each other, each from its own data source and template.
 * `section` leaves out a source without rows, and chooses between the list for the screen and the
 * one for print. `withTitle` wraps the inventories in a titled block, which disappears together
 * with its list.
 */
import '#styles/shared/summary.css';
import { html, nothing, type TemplateResult } from 'lit';
import type { JobSummary } from '#core/summary/summary';
import type { DataSource } from '#core/view/lists/dataSource';
import { list } from '#core/view/lists/list';
import { listRow, type RowTemplate } from '#core/view/lists/listRow';
import { title } from './cells';
import * as addressTemplate from './detailsAddressTemplate';
import * as details from './detailsTemplates';

/** Unlike `list`, this also draws the rows that are not on the screen. */
const printedList = <T extends object>(id: string, { groups }: DataSource<T>, template: RowTemplate<T>) => html`
  <section id=${id} class="card">
    ${groups.map(
      ({ value = '', rows }) => html`
        <div class="heading">${template.header?.(value, rows)}</div>
        <div class="rows" role="list">${rows.map((row) => listRow(row, template, {}, false))}</div>`,
    )}
  </section>`;

export function summarySections({ sections, state }: JobSummary, pageName: string): TemplateResult {
  // The type parameter ties the source to the template, so that rows can't be paired with a
  // template for other rows.
  function section<T extends object>(name: string, source: DataSource<T>, template: RowTemplate<T>) {
    // `withTitle` compares with this very value, so an empty template in its place would leave a
    // title without a list.
    if (!source.rows.length) return nothing;
    const id = pageName + name;
    // `emptyText` can be blank, because a source without rows has already returned above.
    return state.isForPrint ? printedList(id, source, template) : list(id, { rows: source, template, emptyText: '' });
  }
  // The block has a name of its own, such as "InvEst" around "InventoryEst", so that block and
  // list don't share an id.
  const withTitle = (name: string, text: string, content: unknown) =>
    content === nothing
      ? nothing
      : html`<div id=${pageName + name} class="summaryInventory">${title(text)}${content}</div>`;
  // Chosen for the whole job, so its actual lines are all drawn in the same layout.
  const actualTemplate = state.isFineArt ? details.fineArtInventoryTemplate : details.householdInventoryTemplate;
  // Vehicles, labour and materials share a template, which tells them apart by the group and the
  // type of each row.
  return html`
    <div class="summarySections">
      ${section('Address', sections.address, addressTemplate)}
      ${section('Diary', sections.diary, details.detailsDiaryTemplate)}
      ${section('Vehicle', sections.vehicle, details.detailsResourcesTemplate)}
      ${section('Labour', sections.labour, details.detailsResourcesTemplate)}
      ${section('Materials', sections.materials, details.detailsResourcesTemplate)}
      ${section('Charge', sections.charge, details.detailsChargeTemplate)}
      ${withTitle('InvEst', 'Estimated Inventory', section('InventoryEst', sections.inventoryEst, details.detailsInventoryEstTemplate))}
      ${withTitle('InvAct', 'Actual Inventory', section('InventoryAct', sections.inventoryAct, actualTemplate))}
    </div>`;
}
