import { html } from 'lit';
import { type ObjectLine, shouldShowExtraInfo } from '#forms/warehouse/records/objectRecords';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';
import { mediumAndSize, orNone, unconfirmedNote } from './objectTemplate';

const moreLines = (line: ObjectLine) => [
  joinWithDashes(orNone(line.rcitemmake), line.rcdesc, orNone(line.rcclientref || line.ciso)),
  joinWithDashes(mediumAndSize(line), `${translate('Ed')} ${orNone(line.rcserial)}`),
  joinWithDashes(orNone(line.csidemark), orNone(line.cprojno), `${translate('BCN')} ${orNone(line.rclot)}`),
  line.rccondition || line.ccondition,
  orNone(line.ccomments),
  orNone(line.rccomments),
];

export function row(line: ObjectLine) {
  const head = joinWithDashes(line.rcbarcode, line.rcpackshortcut || translate('No Packing'));
  const [first, ...others] = shouldShowExtraInfo()
    ? [joinWithDashes(head, line.rclocation), ...moreLines(line)]
    : [head, joinWithDashes(line.rcitemmake, line.rcdesc), line.rclocation];
  return html`<div class="objectLines"><b>${first}</b>${others.map((text) => html`<span>${text}</span>`)}${unconfirmedNote(line)}</div>`;
}

export const rowClass = ({ isUnconfirmed }: ObjectLine): string => (isUnconfirmed ? 'started' : '');
