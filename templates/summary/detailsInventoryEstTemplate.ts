/*
 * Lists the estimated inventory by room, with destination, quantity and a measured figure.
 * `header` fits the caption to the unit, and `row` highlights the figure of an item without a
 * volume.
 */
import { html, type TemplateResult } from 'lit';
import { measureUnit } from '#core/summary/jobValues';
import type { EstimatedLine } from '#core/summary/sections';
import { measures } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { line } from './cells';

export function header(room: string): TemplateResult {
  const unit = measureUnit();
  // A weight is captioned by its unit alone, such as "Kgs", but a unit "m3" gives "Volume (m3)".
  const figure = unit === 'Lbs' || unit === 'Kgs' ? unit : `Volume (${unit})`;
  return line(translate(room), [translate('Dest'), translate('Qty'), translate(figure)], 'summaryGoods');
}

export function row(item: EstimatedLine): TemplateResult {
  const figure = strings.num(measures.userMeasure(item, 'remcostTotal'));
  // The conversion matters for a text: "0.00" would be truthy, although it means no volume.
  const total = Number(item.rccubetot) ? figure : html`<strong class="summaryLacking">${figure}</strong>`;
  return line(translate(item.rcdesc), [translate(item.rcto.replace('Freight', '')), item.rcest, total], 'summaryGoods');
}
