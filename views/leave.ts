import { html } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import type { Remcost } from '#database/rows';
import { leaveForm } from '#forms/timesheet/own/leaveForm';
import { dates } from '#session/formats/dates';
import { formatHours } from '#session/formats/numbers';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';

const labelledDate = (label: string, date: string) => date && `${translate(label)} ${dates.toShort(date, 'DD/MM/YY')}`;

const template = {
  row: ({ rcdesc, rpidnumber, rcdateiso, rcfromdate, rctodate, rcact }: Remcost) => html`
    <div>
      <b>${translate(rcdesc)}</b>
      <span class="sub">${strings.arrayToString(' · ', [dates.display(rcdateiso), rpidnumber, labelledDate('From', rcfromdate), labelledDate('To', rctodate)])}</span>
    </div>
    <span>${translate('Act')} ${formatHours(rcact)}</span>`,
};

/** The page that lists the user's own working hours. They can also request leave there. */
export default page(
  leaveForm,
  { title: 'Work Summary' },
  () => html`
    ${toolbar([{ text: 'Request Leave', icon: 'diary', run: leaveForm.add }])}
    ${list('leaveList', { rows: leaveForm.lines, template, emptyText: 'No hours of yours are on this device.' })}`,
);
