import { html } from 'lit';
import { type ObjectLine, shouldShowExtraInfo } from '#forms/warehouse/records/objectRecords';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';
import { mediumAndSize, orNone, unconfirmedNote } from './objectTemplate';

/**
 * Returns additional lines of text about a work of art in the list of a job, for companies that want to see all
 * details. The user knows the lot of the object as "BCN".
 */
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

/** Shows a work of art in the list of a job: its number and container, artist and title, and where it is. */
export function row(object: ObjectLine) {
  const { rcbarcode: number, rcpackshortcut: container, rclocation: location } = object;
  const { rcitemmake: artist, rcdesc: title } = object;
  const numberAndPacking = joinWithDashes(number, container || translate('No Packing'));
  const [firstLine, ...otherLines] = shouldShowExtraInfo()
    ? [joinWithDashes(numberAndPacking, location), ...detailLines(object)]
    : [numberAndPacking, joinWithDashes(artist, title), location];
  return html`<div class="objectLines"><b>${firstLine}</b>${otherLines.map((text) => html`<span>${text}</span>`)}${unconfirmedNote(object)}</div>`;
}

/** Highlights an object if the server hasn't received its last move yet. */
export const rowClass = ({ isUnconfirmed }: ObjectLine): string => (isUnconfirmed ? 'started' : '');
