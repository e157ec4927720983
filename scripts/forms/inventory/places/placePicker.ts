import { html } from 'lit';
import { button, type Command } from '#core/view/controls/commands';
import { textInput } from '#core/view/controls/inputs';
import { commitTyping } from '#core/view/controls/typing';
import { attempt } from '#core/view/dialogs/attempt';
import { modals } from '#core/view/dialogs/modals';
import { createState } from '#session/current';
import { translate } from '#session/language/translation';
import { destTile, roomTile } from '#templates/inventory/placeTiles';
import { catalogue } from '../catalogue/catalogue';
import { inventoryItems } from '../state/lines';
import { selectedPlace, toStoredPlaceName } from '../state/selectedPlace';
import { allPlacesEntry, destList, findStoredRoomName, type PlaceEntry, roomList } from './placeLists';
import { offerDefaultFurniture } from './roomDefaults';
import { nextRoomName } from './roomNames';
import { selectPlace } from './selectPlace';

const MAX_TYPED_LENGTH = 20;
const NAME_FIELD_ID = 'invRoomSelectedEdit';

const createDraft = () =>
  createState({
    room: selectedPlace.room,
    roomCode: selectedPlace.roomCode,
    dest: selectedPlace.dest,
    /** Empty unless the user renames the room. */
    oldName: '',
    isRoomPicked: false,
  });

type Draft = ReturnType<typeof createDraft>;

/** Cartons keep the old name of the room. */
function renameRoom(oldName: string, newName: string): Promise<void> {
  const furnitureInRoom = inventoryItems
    .all()
    .filter(({ rctype: type, rcroom: room }) => type === 'Furniture' && room === oldName);
  return inventoryItems.save(furnitureInRoom.map(({ tableID }) => ({ tableID, rcroom: newName })));
}

function tiles(
  places: PlaceEntry[],
  drawTile: typeof roomTile,
  selectedName: string,
  onTap: (place: PlaceEntry) => unknown,
) {
  const tileButton = (place: PlaceEntry) => {
    const { cdesc: name, ccomments: tileText } = place;
    return html`<button type="button" aria-pressed=${name === selectedName}
      aria-label=${translate(tileText || name)} @click=${() => attempt('tap', () => onTap(place))}>${drawTile(place)}</button>`;
  };
  return html`<div class="inventPlaces">${[allPlacesEntry, ...places].map(tileButton)}</div>`;
}

function startRenaming(draft: Draft): void {
  draft.oldName ||= draft.room; // enables the field
  const field = document.querySelector<HTMLInputElement>(`#${NAME_FIELD_ID}`);
  field?.focus();
  field?.select();
}

function roomNameField(draft: Draft) {
  const { room } = draft;
  const hasRoomName = !!toStoredPlaceName(room);
  const commands: Command[] = [
    { text: '+1', enabled: hasRoomName, allowsDoubleTap: true, run: () => (draft.room = nextRoomName(room)) },
    { text: 'Rename', enabled: hasRoomName, pressed: !!draft.oldName, run: () => startRenaming(draft) },
  ];
  const onChange = (typedName: string) => {
    draft.room = findStoredRoomName(typedName.trim(), draft.oldName) || draft.oldName;
  };
  return html`<div class="inventRoomName">
    ${textInput({ id: NAME_FIELD_ID, label: 'Room', value: translate(room), maxLength: MAX_TYPED_LENGTH, disabled: !draft.oldName, onChange })}
    ${commands.map((command) => button(command))}
  </div>`;
}

function dialogContent(draft: Draft) {
  const selectDestination = ({ cdesc: name }: PlaceEntry) => (draft.dest = name);
  const selectRoom = (room: PlaceEntry) => {
    // Otherwise, a name that the user is still typing for another room would replace the name of this one.
    commitTyping();
    const { cdesc: name, ccode: roomCode } = room;
    Object.assign(draft, { room: name, roomCode, oldName: '', isRoomPicked: true });
    return offerDefaultFurniture(room, draft.dest);
  };
  return html`
    <span class="sub">${translate('Destination')} (${translate(draft.dest)})</span>
    <div id="destList">${tiles(destList(), destTile, draft.dest, selectDestination)}</div>
    ${roomNameField(draft)}
    <div id="roomList">${tiles(roomList(), roomTile, draft.room, selectRoom)}</div>
    <p class="inventLegend sub"><i class="inventSwatch custom"></i>${translate('Denotes Custom Room')}</p>`;
}

/** Returns whether the user has saved the dialog. */
export async function openPlacePicker(): Promise<boolean> {
  const draft = createDraft();
  const save = async (close: (isSaved: true) => void) => {
    const { room, roomCode, dest, oldName, isRoomPicked } = draft;
    const isRenamed = oldName && toStoredPlaceName(room) && room !== oldName;
    if (isRenamed) await renameRoom(oldName, room);
    selectPlace(room, roomCode, dest);
    if (isRoomPicked) catalogue.showSelectedRoom();
    close(true);
  };
  const isSaved = await modals.show<true>((close) => ({
    id: 'invDestRoomList',
    title: 'Select Room & Destination',
    content: dialogContent(draft),
    buttons: [
      { text: 'Cancel', run: () => close() },
      { text: 'Save & Close', run: () => save(close) },
    ],
  }));
  return !!isSaved;
}
