import '#styles/shared/summary.css';
import { html, nothing, type TemplateResult } from 'lit';
import type { Summary } from '#core/summary/summary';
import type { DataSource } from '#core/view/lists/dataSource';
import { list } from '#core/view/lists/list';
import { listRow, type Template } from '#core/view/lists/listRow';
import { title } from './cells';
import * as addressTemplate from './detailsAddressTemplate';
import * as chargeTemplate from './detailsChargeTemplate';
import * as diaryTemplate from './detailsDiaryTemplate';
import { fineArt, household } from './detailsInventoryActTemplate';
import * as inventoryEstTemplate from './detailsInventoryEstTemplate';
import * as resourcesTemplate from './detailsResourcesTemplate';

const everyRow = <T extends object>(id: string, { groups }: DataSource<T>, template: Template<T>) => html`
  <section id=${id} class="card">
    ${groups.map(
      ({ value = '', rows }) => html`
        <div class="heading">${template.header?.(value, rows)}</div>
        <div class="rows" role="list">${rows.map((row) => listRow(row, template, {}, false))}</div>`,
    )}
  </section>`;

/** The sections that have rows. The ids begin with the name of the page. */
export function summarySections({ sections, state }: Summary, page: string): TemplateResult {
  function section<T extends object>(name: string, rows: DataSource<T>, template: Template<T>) {
    if (!rows.rows.length) return nothing;
    const id = page + name;
    return state.isForPaper ? everyRow(id, rows, template) : list(id, { rows, template, empty: '' });
  }
  const titled = (name: string, text: string, content: unknown) =>
    content === nothing
      ? nothing
      : html`<div id=${page + name} class="summaryInventory">${title(text)}${content}</div>`;
  const actual = state.isFineArt ? fineArt : household;
  return html`
    <div class="summarySections">
      ${section('Address', sections.address, addressTemplate)}
      ${section('Diary', sections.diary, diaryTemplate)}
      ${section('Vehicle', sections.vehicle, resourcesTemplate)}
      ${section('Labour', sections.labour, resourcesTemplate)}
      ${section('Materials', sections.materials, resourcesTemplate)}
      ${section('Charge', sections.charge, chargeTemplate)}
      ${titled('InvEst', 'Estimated Inventory', section('InventoryEst', sections.inventoryEst, inventoryEstTemplate))}
      ${titled('InvAct', 'Actual Inventory', section('InventoryAct', sections.inventoryAct, actual))}
    </div>`;
}
