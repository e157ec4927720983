import { html } from 'lit';
import { type ObjectLine, showsExtraInfo } from '#forms/warehouse/records/objectRecords';
import { translate } from '#session/language/translation';
import { dashed } from '#values/text/strings';
import { described, orNone, unconfirmed } from './objectTemplate';

const moreLines = (line: ObjectLine) => [
  dashed(orNone(line.rcitemmake), line.rcdesc, orNone(line.rcclientref || line.ciso)),
  dashed(described(line), `${translate('Ed')} ${orNone(line.rcserial)}`),
  dashed(orNone(line.csidemark), orNone(line.cprojno), `${translate('BCN')} ${orNone(line.rclot)}`),
  line.rccondition || line.ccondition,
  orNone(line.ccomments),
  orNone(line.rccomments),
];

export function row(line: ObjectLine) {
  const head = dashed(line.rcbarcode, line.rcpackshortcut || translate('No Packing'));
  const [first, ...others] = showsExtraInfo()
    ? [dashed(head, line.rclocation), ...moreLines(line)]
    : [head, dashed(line.rcitemmake, line.rcdesc), line.rclocation];
  return html`<div class="objectLines"><b>${first}</b>${others.map((text) => html`<span>${text}</span>`)}${unconfirmed(line)}</div>`;
}

export const look = ({ isUnconfirmed }: ObjectLine): string => (isUnconfirmed ? 'started' : '');
