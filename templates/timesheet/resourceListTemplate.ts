import { html } from 'lit';
import type { Remcost } from '#database/rows';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';

export function row(line: Remcost) {
  const { rcest, rcact, rcto, rccubetot, rcprice } = line;
  const figures = {
    Date: dates.display(line.rcdateiso),
    Est: rcest,
    Act: rcact,
    Dest: translate(rcto),
    Volume: rccubetot,
    Price: rcprice,
  };
  const filled = Object.entries(figures).filter(([, value]) => value);
  return html`
    <div>
      <b>${line.rctype === 'Labour' ? line.rcno : translate(line.rcdesc)}</b>
      <small>${filled.map(([label, value]) => `${translate(label)}:\u00a0${value}`).join(' · ')}</small>
    </div>`;
}
