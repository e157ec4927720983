import { html } from 'lit';
import { type ObjectLine, shouldShowExtraInfo } from '#forms/warehouse/records/objectRecords';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';
import { mediumAndSize, orNone, unconfirmedNote } from './objectTemplate';

/** The further lines of an object, for companies that want to see all details in the list. */
const detailLines = (line: ObjectLine) => [
  joinWithDashes(orNone(line.rcitemmake), line.rcdesc, orNone(line.rcclientref || line.ciso)),
  joinWithDashes(mediumAndSize(line), `${translate('Ed')} ${orNone(line.rcserial)}`),
  joinWithDashes(orNone(line.csidemark), orNone(line.cprojno), `${translate('BCN')} ${orNone(line.rclot)}`),
  line.rccondition || line.ccondition,
  orNone(line.ccomments),
  orNone(line.rccomments),
];

export function row(line: ObjectLine) {
  const numberAndPacking = joinWithDashes(line.rcbarcode, line.rcpackshortcut || translate('No Packing'));
  const [firstLine, ...otherLines] = shouldShowExtraInfo()
    ? [joinWithDashes(numberAndPacking, line.rclocation), ...detailLines(line)]
    : [numberAndPacking, joinWithDashes(line.rcitemmake, line.rcdesc), line.rclocation];
  return html`<div class="objectLines"><b>${firstLine}</b>${otherLines.map((text) => html`<span>${text}</span>`)}${unconfirmedNote(line)}</div>`;
}

export const rowClass = ({ isUnconfirmed }: ObjectLine): string => (isUnconfirmed ? 'started' : '');
