import { effect } from '@preact/signals-core';
import { media } from '#core/media/media';
import { sync } from '#core/sync/sync';
import { resumeNote } from '#core/toolkit/editor/resumeEditing';
import { confirmDiscard } from '#core/view/dialogs/confirmDiscard';
import { modals } from '#core/view/dialogs/modals';
import type { Code, Remcost } from '#database/rows';
import { code } from '#records/codes/code';
import { entryKindOf, isDelivery } from '#records/diary/entryKind';
import { addToNotes } from '#records/items/mergeIntoItem';
import { remcost } from '#records/items/remcost';
import { getBufferList } from '#session/codes';
import { createState, current } from '#session/current';
import { UserFacingError } from '#session/userFacingError';
import { mergeAddedNotes } from '#values/text/notes';
import { filterString } from '#values/varcheck';
import { autoShow } from './autoShow';
import { type ConditionOptions, conditionView } from './conditionView';
import { defaultsCommand } from './defaults';
import { type ConditionDraft, splitCodes, titleWithItem } from './draft';

export type NoteColumn = Extract<keyof Remcost, `rcmarkcomment${number}` | 'rccurrentcondition'>;

interface LineOptions {
  /** The setting behind the switch in the foot: the inventory's, unless the screen has its own. */
  autoShow?: string;
  /** Edits what stands there, as the comment of a check, and writes nothing else. */
  column?: NoteColumn;
  /** For a screen that knows better than the current visit whether the goods arrive. */
  isArrival?: boolean;
  /** For a screen that does its own writing. */
  save?(change: Partial<Remcost> & { tableID: number }): Promise<unknown>;
}

interface TextOptions {
  packer?: string;
  /** Hears the text as it is entered: the form keeps it in case the app ends. */
  keep?(text: string): void;
}

interface Target<T> extends Pick<LineOptions, 'autoShow'> {
  title?: string;
  start: Partial<ConditionDraft>;
  /** What the text is about: under this name it outlives the app until it is saved or discarded. */
  keptAs?: string;
  /** For a text that is kept elsewhere: hears it as it is entered. */
  keep?(text: string): void;
  item?: Partial<Remcost>;
  photo?: { id: number; table: 'Remcost' | 'Code' };
  offers?: ConditionOptions;
  /** When it rejects or answers nothing, the window stays open; the user is told why. */
  store(draft: ConditionDraft): Promise<T | undefined>;
}

async function open<T>({
  title = 'Condition',
  start,
  keptAs,
  keep,
  item,
  photo,
  offers,
  store,
  autoShow: setting = 'ShowConditionAddingInventory',
}: Target<T>): Promise<T | undefined> {
  const draft = createState<ConditionDraft>({ text: '', methods: [], packer: '', ...start });
  const read = () => JSON.stringify({ ...draft });
  const opening = read();
  const kept = keptAs ? resumeNote(keptAs, draft.text) : undefined;
  draft.text = kept?.text ?? draft.text;
  const keepText = keep ?? kept?.keep;
  const pause = effect(() => keepText?.(draft.text));
  const defaults = defaultsCommand(draft);
  const takePhoto = () => photo && media.addPhoto(photo.id, photo.table, undefined, 'Condition of');
  let storing: Promise<T | undefined> | undefined;
  let isStoring = false;
  function end(close: () => void): void {
    pause();
    kept?.forget();
    close();
  }
  async function saveCondition(close: () => void): Promise<void> {
    isStoring = true;
    storing = store({ ...draft, text: filterString(draft.text) }).finally(() => {
      isStoring = false;
    });
    if ((await storing) !== undefined) end(close);
  }
  // What is on its way may yet be refused, and stands nowhere else.
  const cancel = (close: () => void) => !isStoring && end(close);
  await modals.show((close) => ({
    id: 'selectCondition',
    layout: 'full',
    title: titleWithItem(title, item),
    content: conditionView(draft, offers, keepText),
    onBack: async () => (await confirmDiscard(() => read() !== opening)) && cancel(close),
    buttons: [
      autoShow(setting, ['ON', 'OFF']),
      { text: 'Photo', visible: !!photo, run: takePhoto },
      defaults,
      { text: 'Cancel', run: () => cancel(close) },
      { text: 'Save', run: () => saveCondition(close) },
    ],
  }));
  pause();
  // The page may have been left in the middle of a write: that is no cancel.
  return storing?.catch(() => undefined);
}

/** Where a line keeps its container, its pack methods have no place: a work of art always does, other goods may. */
export function hasPackMethods({ rctype, rcpackshortcut = '' }: Partial<Remcost>): boolean {
  const methods = getBufferList('Pack Method').map(({ ccode }) => ccode);
  return rctype !== 'Object' && splitCodes(rcpackshortcut).every((code) => methods.includes(code));
}

/** Who unpacks is in the new house; who packs and unpacks begins in the old one. */
const isAfterMove = (): boolean => isDelivery(current.diary) || /^unpack/i.test(entryKindOf(current.diary));

/** Damage that shows after the move must not stand among what the goods had before. A work of art has one state. */
const stateColumn = ({ rctype }: Pick<Remcost, 'rctype'>, isArrival = isAfterMove()) =>
  rctype !== 'Object' && isArrival ? 'rccurrentcondition' : 'rccondition';

/** Only what differs: the office may have sent something newer for the rest meanwhile. */
function changesOf(line: Remcost, wanted: Partial<Remcost>): Partial<Remcost> {
  return Object.fromEntries(Object.entries(wanted).filter(([name, value]) => line[name as keyof Remcost] !== value));
}

/** The window for an item's state, its pack methods and its packer. Each way in answers nothing for a cancel. */
export const condition = {
  /** Of a job's item. Answers the line as it is stored afterwards. */
  async editCondition(id: number, { column, isArrival, save = remcost.save, autoShow }: LineOptions = {}) {
    const [line] = await remcost.getByTid(id);
    if (!line) return undefined;
    const shown = column ?? stateColumn(line, isArrival);
    const isDest = shown === 'rccurrentcondition';
    return open<Remcost>({
      autoShow,
      title: isDest ? 'Condition Dest' : 'Condition',
      start: {
        text: line[shown],
        methods: splitCodes(line.rcpackshortcut),
        packer: line.rcpacker,
      },
      // Comments go by the places of their checks.
      keptAs: [id, shown, column && line.rcmarktypeall].join(' '),
      item: line,
      photo: { id, table: 'Remcost' },
      offers: {
        methods: !column && hasPackMethods(line),
        packer: !column,
        originCondition: isDest ? line.rccondition : '',
      },
      async store({ text, methods, packer }) {
        const packing = { rcpacker: packer, ...(hasPackMethods(line) && { rcpackshortcut: methods.join(',') }) };
        const entered = changesOf(line, { [shown]: text, ...(!column && packing) });
        const [stored] = await remcost.getByTid(id);
        if (!stored) throw new UserFacingError('The item is gone.');
        const { tableID } = stored;
        const isAsOpened = tableID === line.tableID && stored[shown] === line[shown];
        const changes = isAsOpened ? entered : addToNotes(stored, entered);
        if (Object.keys(changes).length) await save({ ...changes, tableID });
        return { ...stored, ...changes };
      },
    });
  },

  /** Of a warehouse object, by the id of its code. `send` tells whether the office has taken it: only then is it stored. */
  async editObject(id: number, send: (object: Code) => Promise<boolean>) {
    const [object] = await code.getByTid(id);
    if (!object) return undefined;
    return open<Code>({
      start: { text: object.ccondition },
      keptAs: `object ${id}`,
      item: { rcdesc: object.cdesc },
      photo: { id, table: 'Code' },
      async store({ text }) {
        // The crew may have noted something since it was looked for.
        await sync.syncCode('Object', object.ccode);
        const [stored] = await code.getByTid(id);
        if (!stored) throw new UserFacingError('The object is gone.');
        const isAsOpened = stored.ccondition === object.ccondition;
        const ccondition = isAsOpened ? text : mergeAddedNotes(text, stored.ccondition, [object.ccondition]);
        const changed = { ...stored, ccondition };
        return (await send(changed)) ? changed : undefined;
      },
    });
  },

  /** For a field of a form: nothing is stored. */
  editText: (text: string, { packer = '', keep }: TextOptions = {}) =>
    open<string>({ keep, start: { text, packer }, store: async (draft) => draft.text }),
};
