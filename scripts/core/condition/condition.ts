import { effect } from '@preact/signals-core';
import { media } from '#core/media/media';
import { sync } from '#core/sync/sync';
import { resumeNoteDraft } from '#core/toolkit/editor/resumeEditing';
import { confirmDiscard } from '#core/view/dialogs/confirmDiscard';
import { modals } from '#core/view/dialogs/modals';
import type { JobLine, ReferenceData } from '#database/rows';
import { code } from '#records/codes/code';
import { entryKindOf, isDelivery } from '#records/diary/entryKind';
import { mergeEnteredValues } from '#records/items/mergeIntoItem';
import { remcost } from '#records/items/remcost';
import { getBufferList } from '#session/codes';
import { createState, current } from '#session/current';
import { UserFacingError } from '#session/userFacingError';
import { mergeAddedNotes } from '#values/text/notes';
import { removeControlCharacters } from '#values/varcheck';
import { autoShowCommand } from './autoShow';
import { type ConditionOptions, conditionView } from './conditionView';
import { defaultsCommand } from './defaults';
import { type ConditionDraft, splitCodes, titleWithItem } from './draft';

/** The column of a check's comment, or of the condition after the move. */
export type NoteColumn = Extract<keyof JobLine, `rcmarkcomment${number}` | 'rccurrentcondition'>;

interface LineOptions {
  /** The setting of the button "Auto". By default, this is the setting of the inventory. */
  autoShow?: string;
  /** Edits only the text in this column, such as the comment of a check. */
  column?: NoteColumn;
  /** Whether the item is described after the move. By default, this depends on the current appointment. */
  isArrival?: boolean;
  /** Stores the changes. By default, they are stored in the line. */
  save?(change: Partial<JobLine> & { tableID: number }): Promise<unknown>;
}

interface TextOptions {
  packer?: string;
  /** Runs while the user is writing, so that the form can store the text in its own draft. */
  storeDraft?(text: string): void;
}

interface ConditionDialog<T> extends Pick<LineOptions, 'autoShow'> {
  title?: string;
  initialValues: Partial<ConditionDraft>;
  /** Names what the text is about. The draft is stored under this key until the text is saved or discarded. */
  draftKey?: string;
  /** Is given instead of a `draftKey`. */
  storeDraft?(text: string): void;
  item?: Partial<JobLine>;
  photo?: { id: number; table: 'Remcost' | 'Code' };
  options?: ConditionOptions;
  /** If this rejects or returns undefined, the dialog stays open. The user is told why. */
  saveEntries(draft: ConditionDraft): Promise<T | undefined>;
}

async function openConditionDialog<T>({
  title = 'Condition',
  initialValues,
  draftKey,
  storeDraft,
  item,
  photo,
  options,
  saveEntries,
  autoShow: autoShowSetting = 'ShowConditionAddingInventory',
}: ConditionDialog<T>): Promise<T | undefined> {
  const draft = createState<ConditionDraft>({ text: '', packMethods: [], packer: '', ...initialValues });
  const serializeDraft = () => JSON.stringify({ ...draft });
  const savedValues = serializeDraft();
  const restoredDraft = draftKey ? resumeNoteDraft(draftKey, draft.text) : undefined;
  draft.text = restoredDraft?.text ?? draft.text;
  const storeDraftText = storeDraft ?? restoredDraft?.storeDraft;
  const stopStoring = effect(() => storeDraftText?.(draft.text));
  const defaults = defaultsCommand(draft);
  const takePhoto = () => photo && media.addPhoto(photo.id, photo.table, undefined, 'Condition of');
  let saving: Promise<T | undefined> | undefined;
  let isSaving = false;
  function closeAndDeleteDraft(close: () => void): void {
    stopStoring();
    restoredDraft?.forget();
    close();
  }
  async function saveCondition(close: () => void): Promise<void> {
    isSaving = true;
    saving = saveEntries({ ...draft, text: removeControlCharacters(draft.text) }).finally(() => {
      isSaving = false;
    });
    if ((await saving) !== undefined) closeAndDeleteDraft(close);
  }
  // Don't let the user cancel while the dialog is saving. If saving fails, the entries would be lost.
  const cancel = (close: () => void) => !isSaving && closeAndDeleteDraft(close);
  await modals.show((close) => ({
    id: 'selectCondition',
    layout: 'full',
    title: titleWithItem(title, item),
    content: conditionView(draft, options, storeDraftText),
    onBack: async () => (await confirmDiscard(() => serializeDraft() !== savedValues)) && cancel(close),
    buttons: [
      autoShowCommand(autoShowSetting, ['ON', 'OFF']),
      { text: 'Photo', visible: !!photo, run: takePhoto },
      defaults,
      { text: 'Cancel', run: () => cancel(close) },
      { text: 'Save', run: () => saveCondition(close) },
    ],
  }));
  stopStoring();
  // If the user has left the page while the dialog was saving, the result still counts.
  return saving?.catch(() => undefined);
}

/** `rcpackshortcut` may also have the number of a container. For a work of art, this column never has pack methods. */
export function hasPackMethods({ rctype, rcpackshortcut = '' }: Partial<JobLine>): boolean {
  const packMethods = getBufferList('Pack Method').map(({ ccode }) => ccode);
  return rctype !== 'Object' && splitCodes(rcpackshortcut).every((code) => packMethods.includes(code));
}

/** An appointment for "Pack and unpack" begins before the move. */
const isAfterMove = (): boolean => isDelivery(current.diary) || /^unpack/i.test(entryKindOf(current.diary));

/**
 * Returns the column for the condition of an item. The condition after the move has a separate column, so that damage
 * from the move can be distinguished from older damage. A work of art has only one condition.
 */
const conditionColumnOf = ({ rctype }: Pick<JobLine, 'rctype'>, isArrival = isAfterMove()) =>
  rctype !== 'Object' && isArrival ? 'rccurrentcondition' : 'rccondition';

/** Saving the other values would overwrite what colleagues have changed while the dialog was open. */
function getChangedValues(line: JobLine, enteredValues: Partial<JobLine>): Partial<JobLine> {
  return Object.fromEntries(
    Object.entries(enteredValues).filter(([column, value]) => line[column as keyof JobLine] !== value),
  );
}

export const condition = {
  async editCondition(id: number, { column, isArrival, save = remcost.save, autoShow }: LineOptions = {}) {
    const [line] = await remcost.getByTid(id);
    if (!line) return undefined;
    const noteColumn = column ?? conditionColumnOf(line, isArrival);
    const isDest = noteColumn === 'rccurrentcondition';
    return openConditionDialog<JobLine>({
      autoShow,
      title: isDest ? 'Condition Dest' : 'Condition',
      initialValues: {
        text: line[noteColumn],
        packMethods: splitCodes(line.rcpackshortcut),
        packer: line.rcpacker,
      },
      // The comments of checks are in numbered columns. Which check has which number depends on the line's list of
      // checks, so this list is a part of the key.
      draftKey: [id, noteColumn, column && line.rcmarktypeall].join(' '),
      item: line,
      photo: { id, table: 'Remcost' },
      options: {
        canSetPackMethods: !column && hasPackMethods(line),
        canSetPacker: !column,
        originCondition: isDest ? line.rccondition : '',
      },
      async saveEntries({ text, packMethods, packer }) {
        const packing = { rcpacker: packer, ...(hasPackMethods(line) && { rcpackshortcut: packMethods.join(',') }) };
        const enteredValues = getChangedValues(line, { [noteColumn]: text, ...(!column && packing) });
        // The line may have been changed or merged into another one while the dialog was open.
        const [storedLine] = await remcost.getByTid(id);
        if (!storedLine) throw new UserFacingError('The item is gone.');
        const { tableID } = storedLine;
        const isUnchanged = tableID === line.tableID && storedLine[noteColumn] === line[noteColumn];
        const changes = isUnchanged ? enteredValues : mergeEnteredValues(storedLine, enteredValues);
        if (Object.keys(changes).length) await save({ ...changes, tableID });
        return { ...storedLine, ...changes };
      },
    });
  },

  /**
   * `id` is the row ID in the table `Code`. `send` returns whether the server has stored the change. If not, the dialog
   * stays open.
   */
  async editObject(id: number, send: (object: ReferenceData) => Promise<boolean>) {
    const [object] = await code.getByTid(id);
    if (!object) return undefined;
    return openConditionDialog<ReferenceData>({
      initialValues: { text: object.ccondition },
      draftKey: `object ${id}`,
      item: { rcdesc: object.cdesc },
      photo: { id, table: 'Code' },
      async saveEntries({ text }) {
        // Colleagues may have changed the condition since this device received the object.
        await sync.syncCode('Object', object.ccode);
        const [storedObject] = await code.getByTid(id);
        if (!storedObject) throw new UserFacingError('The object is gone.');
        const isUnchanged = storedObject.ccondition === object.ccondition;
        const ccondition = isUnchanged ? text : mergeAddedNotes(text, storedObject.ccondition, [object.ccondition]);
        const changedObject = { ...storedObject, ccondition };
        return (await send(changedObject)) ? changedObject : undefined;
      },
    });
  },

  /** The form stores the returned text. */
  editText: (text: string, { packer = '', storeDraft }: TextOptions = {}) =>
    openConditionDialog<string>({
      storeDraft,
      initialValues: { text, packer },
      saveEntries: async (draft) => draft.text,
    }),
};
