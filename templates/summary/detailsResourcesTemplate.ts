/*
 * Lists vehicles, labour and materials with one template. `header` depends on the type of the
 * group and `row` on the type of each resource: labour and vehicles have only a day, while
 * materials also have two quantities.
 */
import { html, type TemplateResult } from 'lit';
import type { Resource } from '#core/summary/sections';
import { getSetting, isYes } from '#session/codes';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { line, onDay, shortDate, title } from './cells';

export function header(type: string): TemplateResult {
  // The empty caption stands above the day.
  if (type === '1') return line(title('Materials'), ['', translate('Est'), translate('Ex')]);
  return title(type === 'Vehicle' ? 'Vehicles' : type);
}

function labour({ rcno, rcdesc, rcqty }: Resource): string {
  // With both settings on, "Jo", "Packer" and 2 give the parts "Jo", "(Packer)" and "x 2". A type
  // that repeats the name is left out.
  const type = isYes('ShowLabourType') && rcdesc && rcdesc !== rcno && `(${rcdesc})`;
  const quantity = getSetting('ShowLabourQuantityInSummary').check('Yes') && rcqty && `x ${rcqty}`;
  return strings.arrayToString(' ', [rcno, type, quantity]);
}

export function row(resource: Resource): TemplateResult {
  const { rctype, rcno, rcdesc, rcest, rcextra, driver } = resource;
  const day = onDay(resource.rcdateiso, shortDate(resource.rcdateiso));
  if (rctype === 'Labour') return line(labour(resource), [day]);
  if (rctype === 'Vehicle') return line(html`${rcno} ${driver && html`<small>${driver}</small>`}`, [day]);
  // Whatever is neither labour nor a vehicle is drawn as a material.
  return line(translate(rcdesc), [day, strings.num(rcest), strings.num(rcextra)]);
}
