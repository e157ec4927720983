import { html } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import type { JobLine } from '#database/rows';
import { leaveForm } from '#forms/timesheet/own/leaveForm';
import { dates } from '#session/formats/dates';
import { formatHours } from '#session/formats/numbers';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';

const labelledDate = (label: string, date: string) => date && `${translate(label)} ${dates.toShort(date, 'DD/MM/YY')}`;

const template = {
  row(line: JobLine) {
    const { rcdesc: description, rpidnumber: jobNumber, rcact: hours } = line;
    const { rcdateiso: date, rcfromdate: firstDay, rctodate: lastDay } = line;
    const details = [dates.display(date), jobNumber, labelledDate('From', firstDay), labelledDate('To', lastDay)];
    return html`
      <div>
        <b>${translate(description)}</b>
        <span class="sub">${strings.arrayToString(' · ', details)}</span>
      </div>
      <span>${translate('Act')} ${formatHours(hours)}</span>`;
  },
};

export default page(
  leaveForm,
  { title: 'Work Summary' },
  () => html`
    ${toolbar([{ text: 'Request Leave', icon: 'diary', run: leaveForm.add }])}
    ${list('leaveList', { rows: leaveForm.lines, template, emptyText: 'No hours of yours are on this device.' })}`,
);
