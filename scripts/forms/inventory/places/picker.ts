import { html } from 'lit';
import { button, type Command } from '#core/view/controls/commands';
import { textInput } from '#core/view/controls/inputs';
import { commitTyping } from '#core/view/controls/typing';
import { attempt } from '#core/view/layers/attempt';
import { message } from '#core/view/layers/message';
import { modals } from '#core/view/layers/modals';
import { drawable } from '#session/current';
import { translate } from '#session/language/translation';
import { destTile, roomTile } from '#templates/inventory/placeTiles';
import { catalogue } from '../catalogue/catalogue';
import { type Line, modeOf } from '../state/line';
import { lines } from '../state/lines';
import { place, storedName } from '../state/place';
import { screen } from '../state/screen';
import { sumOf } from '../totals/sums';
import { goTo } from './choice';
import { destList, everywhere, type PlaceEntry, roomCodeOf, roomList, storedRoom } from './placeLists';
import { offerDefaults } from './roomDefaults';
import { nextRoom } from './roomNames';

const LONGEST_TYPED = 20;
const NAME = 'invRoomSelectedEdit';
const another: PlaceEntry = { ccode: '', cdesc: 'New Room', isCustom: true };

/** What is chosen counts only once it is saved. */
const draftOf = () =>
  drawable({
    room: place.room,
    roomCode: place.roomCode,
    dest: place.dest,
    /** While a name is being typed: the one that the room had, or none for a room that isn't among the tiles. */
    oldName: undefined as string | undefined,
    isRoomPicked: false,
  });

type Draft = ReturnType<typeof draftOf>;

/** As the user has them before his eyes: what was packed was estimated before, and is there once. */
const piecesIn = (there: readonly Line[]): number =>
  sumOf(there.filter((line) => modeOf(line) === screen.mode)).qty || sumOf(there).qty;

/** Estimate and actual furniture moves to the new name, once the user has read how much that is. */
async function renameRoom(from: string, to: string): Promise<boolean> {
  const of = (type: string) => lines.all().filter(({ rctype, rcroom }) => rctype === type && rcroom === from);
  const [moving, cartons, old] = [of('Furniture'), piecesIn(of('Packing')), translate(from)];
  const isEmpty = !moving.length && !cartons;
  const isWanted =
    isEmpty ||
    (await message.agrees('Pieces that move from %1 to %2: %3', {
      title: 'Rename',
      buttons: ['Rename', 'Cancel'],
      params: [old, translate(to), piecesIn(moving)],
      about: cartons ? translate('Cartons that stay in %1: %2', [old, cartons]) : '',
    }));
  if (isWanted)
    await lines.write(async ({ save, whenUndone }) => {
      await save(moving.map(({ tableID }) => ({ tableID, rcroom: to })));
      whenUndone(() => place.room === to && goTo(from, roomCodeOf(from), place.dest));
    });
  return isWanted;
}

function tiles(entries: PlaceEntry[], tile: typeof roomTile, chosen: string, tap: (entry: PlaceEntry) => unknown) {
  return html`<div class="inventPlaces">${[everywhere, ...entries].map(
    (entry) => html`<button type="button" aria-pressed=${entry.cdesc === chosen}
      aria-label=${translate(entry.ccomments || entry.cdesc)} @click=${() => attempt('tap', () => tap(entry))}>${tile(entry)}</button>`,
  )}</div>`;
}

function typeName(draft: Draft, room: string, oldName = ''): void {
  Object.assign(draft, { room, oldName });
  const field = document.querySelector<HTMLInputElement>(`#${NAME}`);
  field?.focus();
  field?.select();
}

function roomName(draft: Draft) {
  const { room } = draft;
  const enabled = !!storedName(room);
  const commands: Command[] = [
    { text: '+1', enabled, repeats: true, run: () => (draft.room = nextRoom(room)) },
    { text: 'Rename', enabled, pressed: !!draft.oldName, run: () => typeName(draft, room, draft.oldName || room) },
  ];
  const change = (name: string) => {
    draft.room = storedRoom(name.trim(), draft.oldName) || draft.oldName || '';
    if (!draft.oldName) Object.assign(draft, { roomCode: roomCodeOf(draft.room), isRoomPicked: true });
  };
  return html`<div class="inventRoomName">
    ${textInput({ id: NAME, label: 'Room', value: translate(room), maxLength: LONGEST_TYPED, disabled: draft.oldName === undefined, change })}
    ${commands.map((command) => button(command))}
  </div>`;
}

function content(draft: Draft) {
  const tapRoom = (room: PlaceEntry) => {
    // A name that is still being typed would take the place of this room's later.
    commitTyping();
    if (room === another) return typeName(draft, '');
    Object.assign(draft, { room: room.cdesc, roomCode: room.ccode, oldName: undefined, isRoomPicked: true });
    return offerDefaults(room, draft.dest);
  };
  return html`
    <span class="sub">${translate('Destination')} (${translate(draft.dest)})</span>
    <div id="destList">${tiles(destList(), destTile, draft.dest, ({ cdesc }) => (draft.dest = cdesc))}</div>
    ${roomName(draft)}
    <div id="roomList">${tiles([another, ...roomList()], roomTile, draft.room, tapRoom)}</div>
    <p class="inventLegend sub"><i class="inventSwatch custom"></i>${translate('Denotes Custom Room')}</p>`;
}

/** Lets the user say where he stands. Answers whether he did. */
export async function openRooms(): Promise<boolean> {
  const draft = draftOf();
  const save = async (close: (isSaved: true) => void) => {
    const { room, roomCode, dest, oldName, isRoomPicked } = draft;
    if (oldName && storedName(room) && room !== oldName && !(await renameRoom(oldName, room))) return;
    goTo(room || place.room, room ? roomCode : place.roomCode, dest);
    if (isRoomPicked) catalogue.enterRoom();
    close(true);
  };
  const isSaved = await modals.show<true>((close) => ({
    id: 'invDestRoomList',
    title: 'Select Room & Destination',
    content: content(draft),
    buttons: [
      { text: 'Cancel', run: () => close() },
      { text: 'Save & Close', run: () => save(close) },
    ],
  }));
  return !!isSaved;
}
