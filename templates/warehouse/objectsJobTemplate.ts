import { html } from 'lit';
import { type ObjectLine, showsExtraInfo } from '#forms/warehouse/records/objectRecords';
import { translate } from '#session/language/translation';
import { dashed } from '#values/text/strings';
import { described, unconfirmed } from './objectTemplate';

const named = (name: string, text?: string): string | undefined => text && `${translate(name)} ${text}`;

const moreLines = (line: ObjectLine) => [
  dashed(line.rcitemmake, line.rcdesc, line.rcclientref || line.ciso),
  dashed(described(line), named('Ed', line.rcserial)),
  dashed(line.csidemark, line.cprojno, named('BCN', line.rclot)),
  line.rccondition || line.ccondition,
  line.ccomments,
  line.rccomments,
];

export function row(line: ObjectLine) {
  const head = dashed(line.rcbarcode, line.rcpackshortcut || translate('No Packing'));
  const [first, ...others] = showsExtraInfo()
    ? [dashed(head, line.rclocation), ...moreLines(line)]
    : [head, dashed(line.rcitemmake, line.rcdesc), line.rclocation];
  return html`<div class="objectLines"><b>${first}</b>${others.map((text) => html`<span>${text}</span>`)}${unconfirmed(line)}</div>`;
}

export const look = ({ isUnconfirmed }: ObjectLine): string => (isUnconfirmed ? 'started' : '');
