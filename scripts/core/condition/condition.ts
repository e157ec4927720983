import { media } from '#core/media/media';
import { modals } from '#core/view/layers/modals';
import type { Code, Remcost } from '#database/rows';
import { code } from '#records/codes/code';
import { remcost } from '#records/items/remcost';
import { drawable } from '#session/current';
import { filterString } from '#values/varcheck';
import { autoShow } from './autoShow';
import { conditionView } from './conditionView';
import { defaultsCommand } from './defaults';
import { codesIn, type Draft, titled } from './draft';

export type CommentColumn = Extract<keyof Remcost, `rcmarkcomment${number}`>;

export interface ConditionOptions {
  /** The setting behind the switch in the foot: the inventory's, unless the screen has its own. */
  autoShow?: string;
}

export interface LineOptions extends ConditionOptions {
  /** Edits the comment of a check in place of the line's own condition, and writes nothing else. */
  column?: CommentColumn;
  /** For a screen that does its own writing. */
  save?(change: Partial<Remcost> & { tableID: number }): Promise<unknown>;
}

interface Target<T> extends ConditionOptions {
  start: Partial<Draft>;
  item?: Partial<Remcost>;
  photo?: { id: number; table: 'Remcost' | 'Code' };
  /** When it rejects, the window stays open and the user is told. */
  store(draft: Draft): Promise<T>;
}

async function open<T>({ start, item, photo, store, ...options }: Target<T>): Promise<T | undefined> {
  const draft = drawable<Draft>({ text: '', methods: [], packer: '', ...start });
  const defaults = defaultsCommand(draft);
  const takePhoto = () => photo && media.addPhoto(photo.id, photo.table, undefined, 'Condition of');
  let storing: Promise<T> | undefined;
  async function saveCondition(close: () => void): Promise<void> {
    storing = store({ ...draft, text: filterString(draft.text) });
    await storing;
    close();
  }
  await modals.show((close) => ({
    id: 'selectCondition',
    look: 'full',
    title: titled('Condition', item),
    content: conditionView(draft),
    buttons: [
      autoShow(options.autoShow ?? 'ShowConditionAddingInventory', ['ON', 'OFF']).command,
      { text: 'Photo', shown: !!photo, run: takePhoto },
      defaults,
      { text: 'Cancel', run: () => close() },
      { text: 'Save', run: () => saveCondition(close) },
    ],
  }));
  // Back may have closed the window in the middle of a write: that is no cancel.
  return storing?.catch(() => undefined);
}

/** Only what differs: the office may have sent something newer for the rest meanwhile. */
function changesOf(line: Remcost, { text, methods, packer }: Draft, column?: CommentColumn): Partial<Remcost> {
  const wanted = column
    ? { [column]: text }
    : { rccondition: text, rcpackshortcut: methods.join(','), rcpacker: packer };
  return Object.fromEntries(Object.entries(wanted).filter(([name, value]) => line[name as keyof Remcost] !== value));
}

/** The window for an item's state, its pack methods and its packer. Each way in answers nothing for a cancel. */
export const condition = {
  /** Of a job's item. Answers the line as it is stored afterwards. */
  async editCondition(id: number, { column, save = remcost.save, ...options }: LineOptions = {}) {
    const [line] = await remcost.getByTid(id);
    if (!line) return undefined;
    return open<Remcost | undefined>({
      ...options,
      start: { text: line[column ?? 'rccondition'], methods: codesIn(line.rcpackshortcut), packer: line.rcpacker },
      item: line,
      photo: { id, table: 'Remcost' },
      async store(draft) {
        const changes = changesOf(line, draft, column);
        const [stored] = await remcost.getByTid(id);
        if (stored && Object.keys(changes).length) await save({ ...changes, tableID: id });
        return stored && { ...stored, ...changes };
      },
    });
  },

  /** Of a warehouse object, by the id of its code. It is stored on the device only: the caller sends the answer. */
  async editObject(id: number, options: ConditionOptions = {}) {
    const [object] = await code.getByTid(id);
    if (!object) return undefined;
    return open<Code | undefined>({
      ...options,
      start: { text: object.ccondition },
      item: { rcdesc: object.cdesc },
      photo: { id, table: 'Code' },
      async store({ text: ccondition }) {
        const [stored] = await code.getByTid(id);
        if (stored) await code.updateObject({ ctype: stored.ctype, ccode: stored.ccode, ccondition });
        return stored && { ...stored, ccondition };
      },
    });
  },

  /** For a field of a form: nothing is stored. */
  editText: (text: string, { packer = '', ...options }: ConditionOptions & { packer?: string } = {}) =>
    open<string>({ ...options, start: { text, packer }, store: async (draft) => draft.text }),
};
