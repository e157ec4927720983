import { html } from 'lit';
import { type ObjectLine, shouldShowExtraInfo } from '#forms/warehouse/records/objectRecords';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';
import { mediumAndSize, orNone, unconfirmedNote } from './objectTemplate';

/** The user knows the lot as "BCN". */
function detailLines(object: ObjectLine) {
  const { rcitemmake: artist, rcdesc: title, rcserial: edition, rclot: lot } = object;
  const { csidemark: sidemark, cprojno: projectNumber } = object;
  const { ccomments: warehouseComments, rccomments: jobComments } = object;
  const clientReference = object.rcclientref || object.ciso;
  const condition = object.rccondition || object.ccondition;
  return [
    joinWithDashes(orNone(artist), title, orNone(clientReference)),
    joinWithDashes(mediumAndSize(object), `${translate('Ed')} ${orNone(edition)}`),
    joinWithDashes(orNone(sidemark), orNone(projectNumber), `${translate('BCN')} ${orNone(lot)}`),
    condition,
    orNone(warehouseComments),
    orNone(jobComments),
  ];
}

export function row(object: ObjectLine) {
  const { rcbarcode: number, rcpackshortcut: container, rclocation: location } = object;
  const { rcitemmake: artist, rcdesc: title } = object;
  const numberAndPacking = joinWithDashes(number, container || translate('No Packing'));
  const [firstLine, ...otherLines] = shouldShowExtraInfo()
    ? [joinWithDashes(numberAndPacking, location), ...detailLines(object)]
    : [numberAndPacking, joinWithDashes(artist, title), location];
  return html`<div class="objectLines"><b>${firstLine}</b>${otherLines.map((text) => html`<span>${text}</span>`)}${unconfirmedNote(object)}</div>`;
}

export const rowClass = ({ isUnconfirmed }: ObjectLine): string => (isUnconfirmed ? 'started' : '');
