import '#styles/shared/summary.css';
import { html, nothing, type TemplateResult } from 'lit';
import type { JobSummary } from '#core/summary/summary';
import type { DataSource } from '#core/view/lists/dataSource';
import { list } from '#core/view/lists/list';
import { listRow, type RowTemplate } from '#core/view/lists/listRow';
import { title } from './cells';
import * as addressTemplate from './detailsAddressTemplate';
import * as details from './detailsTemplates';

const everyRow = <T extends object>(id: string, { groups }: DataSource<T>, template: RowTemplate<T>) => html`
  <section id=${id} class="card">
    ${groups.map(
      ({ value = '', rows }) => html`
        <div class="heading">${template.header?.(value, rows)}</div>
        <div class="rows" role="list">${rows.map((row) => listRow(row, template, {}, false))}</div>`,
    )}
  </section>`;

/** The sections that have rows. The ids begin with the name of the page. */
export function summarySections({ sections, state }: JobSummary, page: string): TemplateResult {
  function section<T extends object>(name: string, rows: DataSource<T>, template: RowTemplate<T>) {
    if (!rows.rows.length) return nothing;
    const id = page + name;
    return state.isForPrint ? everyRow(id, rows, template) : list(id, { rows, template, emptyText: '' });
  }
  const titled = (name: string, text: string, content: unknown) =>
    content === nothing
      ? nothing
      : html`<div id=${page + name} class="summaryInventory">${title(text)}${content}</div>`;
  const actual = state.isFineArt ? details.fineArtInventoryTemplate : details.householdInventoryTemplate;
  return html`
    <div class="summarySections">
      ${section('Address', sections.address, addressTemplate)}
      ${section('Diary', sections.diary, details.detailsDiaryTemplate)}
      ${section('Vehicle', sections.vehicle, details.detailsResourcesTemplate)}
      ${section('Labour', sections.labour, details.detailsResourcesTemplate)}
      ${section('Materials', sections.materials, details.detailsResourcesTemplate)}
      ${section('Charge', sections.charge, details.detailsChargeTemplate)}
      ${titled('InvEst', 'Estimated Inventory', section('InventoryEst', sections.inventoryEst, details.detailsInventoryEstTemplate))}
      ${titled('InvAct', 'Actual Inventory', section('InventoryAct', sections.inventoryAct, actual))}
    </div>`;
}
