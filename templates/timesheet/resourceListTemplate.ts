import { html } from 'lit';
import type { JobLine } from '#database/rows';
import { isMeasuredInHours } from '#forms/timesheet/resources/resourcesForm';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { formatHours } from '#session/formats/numbers';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';

export function row(line: JobLine) {
  const { rctype: type, rcno: personName, rcdesc: description, rcdateiso: date } = line;
  const { rcest: estimated, rcact: actual, rcto: destination, rccubetot: volume, rcprice: price } = line;
  const formatQuantity = isMeasuredInHours(line) ? formatHours : strings.num;
  const values = {
    Date: dates.display(date),
    Est: estimated && formatQuantity(estimated),
    Act: actual && formatQuantity(actual),
    Dest: translate(destination),
    Volume: volume && strings.num(measures.calcVolume(volume, true)),
    Price: price && strings.num(price),
  };
  const filledValues = Object.entries(values).filter(([, value]) => value);
  return html`
    <div>
      <b>${type === 'Labour' ? personName : translate(description)}</b>
      <small>${filledValues.map(([label, value]) => `${translate(label)}:\u00a0${value}`).join(' · ')}</small>
    </div>`;
}
