import { html } from 'lit';
import type { Remcost } from '#database/rows';
import { isMeasuredInHours } from '#forms/timesheet/resources/resourcesForm';
import { dates } from '#session/formats/dates';
import { formatHours } from '#session/formats/figures';
import { measures } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';

export function row(line: Remcost) {
  const { rcest, rcact, rcto, rccubetot, rcprice } = line;
  const figure = isMeasuredInHours(line) ? formatHours : strings.num;
  const figures = {
    Date: dates.display(line.rcdateiso),
    Est: rcest && figure(rcest),
    Act: rcact && figure(rcact),
    Dest: translate(rcto),
    Volume: rccubetot && strings.num(measures.calcVolume(rccubetot, true)),
    Price: rcprice && strings.num(rcprice),
  };
  const filled = Object.entries(figures).filter(([, value]) => value);
  return html`
    <div>
      <b>${line.rctype === 'Labour' ? line.rcno : translate(line.rcdesc)}</b>
      <small>${filled.map(([label, value]) => `${translate(label)}:\u00a0${value}`).join(' · ')}</small>
    </div>`;
}
