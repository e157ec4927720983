import { isSentByServer } from '#core/mail/automaticMessages';
import { type MailResult, type MessageWrapper, mail, senderOf } from '#core/mail/mail';
import { addToOutbox, isUnsentMessage, removeFromOutbox } from '#core/mail/outbox';
import { contentKeyOf } from '#core/mail/wrapper';
import { navigate } from '#core/navigation/navigate';
import type { Command } from '#core/view/controls/commands';
import { sanitizeMarkup } from '#core/view/controls/richText';
import { confirmDiscard } from '#core/view/dialogs/confirmDiscard';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import type { PageEvent } from '#core/view/pages/page';
import { currentVisit } from '#core/view/pages/visit';
import { shell } from '#core/view/shell/shellState';
import type { StoredMessage } from '#database/rows';
import { chat } from '#records/messages/chat';
import { bb } from '#session/bb';
import { getBufferList } from '#session/codes';
import { createState, current } from '#session/current';
import { createDraftStore } from '#session/draftStore';
import { translate } from '#session/language/translation';
import { selectAttachment } from './attachments';
import { chooseParagraphs, chooseRecipients } from './choices';
import {
  draftErrors,
  draftFromMessage,
  draftFromRequest,
  insertIntoField,
  type MessageDraft,
  normalizeStaffCodes,
} from './draft';

const createInitialState = () => ({
  /** "gone" means that there is no message to show, for example because it was deleted. */
  phase: 'loading' as 'loading' | 'ready' | 'gone',
  /** What the page was opened for, such as a new message, or the answer to another one. */
  request: {} as MessageWrapper,
  /** The message that the user reads, answers or forwards. A new message has none. */
  stored: undefined as StoredMessage | undefined,
  draft: draftFromRequest(),
  /** Whether the user has tapped "Send". Only then are wrong and missing entries marked. */
  showsErrors: false,
});

const state = createState(createInitialState());

const isReading = (): boolean => state.request.action === 'Read';
const isWriting = (): boolean => state.phase === 'ready' && !isReading();

function updateRequest(values?: MessageWrapper): void {
  state.request = { ...state.request, ...values };
}

const serializeEntries = () => JSON.stringify([state.draft, state.request.attachids]);
let initialEntries = serializeEntries();

/**
 * The drafts of unfinished messages. If the user leaves the page to look something up, or if the system ends the app,
 * the text is still there when they write the same message again.
 */
const getDraftStore = () => createDraftStore<MessageWrapper>('unfinishedMessages');
/** The key under which the draft of the open message is stored. */
let draftKey = '';

/**
 * Returns the key under which the draft of a message is stored. For a new message, the key describes what the message
 * is about: its attachments or, without any, the text that was filled in for the user. The job number and the address
 * aren't part of the key, because both may change before the message is sent.
 */
const draftKeyOf = ({ action, type, table, tableId, ref, attachids, message }: MessageWrapper): string =>
  JSON.stringify(action === 'New' ? [type, table, tableId, ref, attachids ?? message] : [action, tableId]);

interface OutboxCopy {
  /** The row ID under which the message is stored. */
  rowId: number;
  /** Tells whether the user has changed the message since it was stored. */
  contentKey: string;
}

/** The copy of the open message in the outbox, if the user has tried to send the message, and this has failed. */
let outboxCopy: OutboxCopy | undefined;

const getErrors = (): Partial<MessageDraft> => draftErrors(state.draft, state.request.type);

/**
 * Stores a message in the outbox in place of its previous copy there (`outboxCopy`), and returns the new copy. If the
 * message hasn't changed since the last attempt to send it, returns the previous copy. The server may have received it,
 * and only the reply was lost. In this case, the recipient would get a new copy as a second message.
 */
async function storeInOutbox(request: MessageWrapper): Promise<OutboxCopy> {
  const contentKey = contentKeyOf(request);
  const isUnchanged = outboxCopy?.contentKey === contentKey;
  if (outboxCopy && isUnchanged) return outboxCopy;
  const newId = await addToOutbox(request, { replacedId: outboxCopy?.rowId });
  return { rowId: newId, contentKey };
}

/**
 * Stores the texts that the user has entered, so that they aren't lost if the app ends. If an attempt to send the
 * message has failed, it is in the outbox, and its copy there is updated instead. The copy isn't updated while the
 * message is being sent, or while a field has an error.
 */
async function storeDraft(entries: MessageWrapper): Promise<void> {
  if (!outboxCopy) {
    const storedDraft = getDraftStore().get(draftKey);
    return getDraftStore().set(draftKey, { ...storedDraft, ...entries });
  }
  const request = createRequest();
  const hasErrors = Object.keys(getErrors()).length > 0;
  const canBeUpdated = isSentByServer(request) && !hasErrors && !spinner.isSpinning();
  if (canBeUpdated) outboxCopy = await storeInOutbox(request);
}

function updateDraft(texts: Partial<MessageDraft>): Promise<void> {
  state.draft = { ...state.draft, ...texts };
  return storeDraft(texts);
}

/** Changes the type of the message or its attachments, and stores the draft. */
function updateOptions(options: MessageWrapper = {}): Promise<void> {
  updateRequest(options);
  return storeDraft(options);
}

/** Fills the fields of the page. If there is a draft of this message, its texts take precedence. */
function fillFieldsFromDraft(draft: MessageDraft): void {
  draftKey = draftKeyOf(state.request);
  outboxCopy = undefined;
  state.draft = draft;
  initialEntries = serializeEntries();
  const storedEntries = getDraftStore().get(draftKey);
  updateRequest(storedEntries);
  state.draft = draftFromRequest({ ...draft, ...storedEntries });
}

/**
 * Prepares the page for reading, answering or forwarding the stored message. The answer has the same type, such as
 * "Email", and belongs to the same job.
 */
function switchAction(action?: string): void {
  const { chtype: storedType, rpidnumber: jobNumber } = state.stored ?? {};
  const type = storedType || state.request.type;
  updateRequest({ action, attachids: [], attachments: '', type, rpidnumber: jobNumber });
  fillFieldsFromDraft(state.stored ? draftFromMessage(state.stored, action) : state.draft);
}

/** Lets the user choose recipients for a field, or paragraphs for the text. */
async function lookup(field: keyof MessageDraft): Promise<void> {
  const chosen = await (field === 'message' ? chooseParagraphs() : chooseRecipients(state.request));
  if (chosen) updateDraft({ [field]: insertIntoField(field, state.draft[field], chosen) });
}

const getStaffCodes = (): string[] => getBufferList('Payemp').map(({ ccode }) => ccode);

/** Returns the message that the user has written, as it is sent. */
function createRequest(): MessageWrapper {
  const { draft } = state;
  const { type, isHtml, isWithoutJob, rpidnumber, attachids, attachments, feedback } = state.request;
  const options = { type, isHtml, isWithoutJob, rpidnumber, attachids, attachments, feedback };
  const body = isHtml ? sanitizeMarkup(draft.message) : draft.message;
  const to = type === 'Message' ? normalizeStaffCodes(draft.to, getStaffCodes()) : draft.to;
  const from = senderOf({ type, from: draft.from });
  return mail.wrapper({ ...draft, ...options, to, from, message: body, action: 'Send', folder: 'sent' });
}

/**
 * Leaves the page after the message was sent or cancelled. Deletes the draft, and the copy in the outbox if it wasn't
 * sent. If the user has opened another page in the meantime, they stay there.
 */
async function discardDraftAndLeave(): Promise<void> {
  const visit = currentVisit();
  getDraftStore().delete(draftKey);
  const [storedCopy] = outboxCopy ? await chat.getByTid(outboxCopy.rowId) : [];
  if (storedCopy && isUnsentMessage(storedCopy)) await removeFromOutbox(storedCopy.tableID);
  if (!visit.hasEnded) await navigate.leavePage();
}

/**
 * Handles the back button while the user writes a message. Asks before their texts are discarded, unless the message is
 * in the outbox, where it stays.
 */
async function goBack(): Promise<void> {
  // A back function is only called once. Set it again, in case the user stays.
  currentVisit().setBackFunction(goBack);
  const hasChanges = () => serializeEntries() !== initialEntries;
  const canLeave = outboxCopy || (await confirmDiscard(hasChanges));
  if (!canLeave) return;
  getDraftStore().delete(draftKey);
  await navigate.leavePage();
}

/** Leaves the page as soon as the message is sent. If sending fails, the page stays open, and the user is told. */
async function leavePageWhenSent(sending: Promise<MailResult>): Promise<unknown> {
  const result = await currentVisit().throwIfEnded(sending);
  if (mail.hasLeftApp(result)) return discardDraftAndLeave();
  // The user may have changed the message while it was being sent.
  if (outboxCopy) await storeDraft({});
  if (result.status === 'cancelled') return undefined;
  return message.alert('Your message was not sent. Please check your connection details and try again.', {
    title: 'MESSAGE FAILED',
  });
}

/** Whether the user is reading a message in the outbox. They can then send it again. */
const isReadingOutbox = (): boolean => isReading() && !!state.stored && isUnsentMessage(state.stored);
const sendStoredMessage = () =>
  leavePageWhenSent(spinner.showDuring(() => mail.sendPendingMessage(state.stored!.tableID)));

/**
 * Sends the message that the user has written, if no field has an error. A message that goes through the server is
 * stored in the outbox first, so that it isn't lost if sending fails.
 */
async function send(): Promise<unknown> {
  const errors = Object.values(getErrors());
  state.showsErrors = true;
  if (errors.length) return message.alert(errors.map((text) => `${translate(text)}\n\n`).join(''), { title: 'Error' });
  const request = createRequest();
  if (!isSentByServer(request)) return leavePageWhenSent(mail.init(request)); // opens the mail app
  return leavePageWhenSent(
    spinner.showDuring(async () => {
      outboxCopy = await storeInOutbox(request);
      getDraftStore().delete(draftKey);
      return mail.sendPendingMessage(outboxCopy.rowId);
    }),
  );
}

async function deleteMessage(): Promise<void> {
  if (await currentVisit().throwIfEnded(mail.del({ tableId: state.stored?.tableID }))) await navigate.leavePage();
}

/** The buttons while the user is reading a message. */
const actions: Command[] = [
  { text: 'Reply', primary: true, visible: () => !isReadingOutbox(), run: () => switchAction('Reply') },
  { text: 'Reply All', visible: () => !isReadingOutbox(), run: () => switchAction('Reply All') },
  { text: 'Forward', run: () => switchAction('Forward') },
  { text: 'Delete', icon: 'trash', iconOnly: true, danger: true, run: deleteMessage },
];

/** Returns the button that turns a new message into one of this type, such as an e-mail. */
const switchType = (type: string, visible: () => boolean): Command => ({
  text: type,
  visible,
  pressed: () => state.request.type === type,
  run: () => updateOptions({ type }),
});

/** The buttons with which the user selects whether a new message is an e-mail. */
const types = [
  switchType('Message', () => message.hasEmail() || message.SMSType() !== 'Disabled'),
  switchType('Email', message.hasEmail),
];

const footer: Command[] = [
  { text: 'Cancel', run: discardDraftAndLeave },
  { text: 'Insert', visible: () => isWriting() && !state.request.isHtml, run: () => lookup('message') },
  { text: 'Send', icon: 'sent', primary: true, visible: isWriting, run: send },
  { text: 'Send', icon: 'sent', primary: true, visible: isReadingOutbox, run: sendStoredMessage },
];

/** The page on which the user writes a message, or reads, answers, forwards or deletes a stored message. */
export const messageForm = {
  state,
  actions,
  types,
  footer,
  updateDraft,
  /** Stores a text while the user is still typing it. A message in the outbox only changes when they have finished. */
  storeDraftWhileTyping: (texts: Partial<MessageDraft>): unknown => !outboxCopy && storeDraft(texts),
  lookup,
  isReading,
  errors: (): Partial<MessageDraft> => (state.showsErrors ? getErrors() : {}),
  selectAttachment: async (): Promise<void> => updateOptions(await selectAttachment(state.request)),

  async show({ visit }: PageEvent): Promise<void> {
    const request = bb.getOnce('messageWrapper');
    if (!request) {
      state.phase = 'gone';
      return navigate.leavePage();
    }
    state.request = request;
    visit.setBackFunction(goBack);
    if (request.action === 'New') {
      fillFieldsFromDraft(draftFromRequest(request));
    } else {
      [state.stored] = await visit.throwIfEnded(chat.getByTid(request.tableId));
      // Hide the banner with the current job if the message is about another one.
      shell.isJobBannerVisible = state.stored?.rpidnumber === current.removal.rnumber;
      switchAction(request.action);
    }
    state.phase = request.action === 'New' || state.stored ? 'ready' : 'gone';
  },
  hide: (): unknown => Object.assign(state, createInitialState()),
};
