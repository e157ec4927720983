import { html } from 'lit';
import { figuresOf, lengthUnit, weightUnit } from '#forms/warehouse/records/objectFigures';
import { type ObjectLine, showsExtraInfo } from '#forms/warehouse/records/objectRecords';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { dashed } from '#values/text/strings';
import { unconfirmed } from './unconfirmed';

const orNone = (text?: string): string => text || translate('N.A');

function moreLines(line: ObjectLine): string[] {
  const { size: sides, weight: figure } = figuresOf({ ...line, source: 'jobObjects' });
  const size = `${sides.map((side) => strings.num(side)).join(' x ')}${lengthUnit()}`;
  const weight = `${strings.num(figure || '0')}${weightUnit()}`;
  return [
    dashed(orNone(line.rcitemmake), line.rcdesc, orNone(line.rcclientref || line.ciso)),
    dashed(orNone(line.rcitemfinish || line.cspecial), size, weight, `${translate('Ed')} ${orNone(line.rcserial)}`),
    dashed(orNone(line.csidemark), orNone(line.cprojno), `${translate('BCN')} ${orNone(line.rclot)}`),
    line.rccondition || (line.ccondition ?? ''),
    orNone(line.ccomments),
    orNone(line.rccomments),
  ];
}

export function row(line: ObjectLine) {
  const head = dashed(line.rcbarcode, line.rcpackshortcut || translate('No Packing'));
  const [first, ...others] = showsExtraInfo()
    ? [dashed(head, line.rclocation), ...moreLines(line)]
    : [head, dashed(line.rcitemmake, line.rcdesc), line.rclocation];
  return html`<div class="objectLines"><b>${first}</b>${others.map((text) => html`<span>${text}</span>`)}${unconfirmed(line)}</div>`;
}

export const look = ({ isUnconfirmed }: ObjectLine): string => (isUnconfirmed ? 'started' : '');
