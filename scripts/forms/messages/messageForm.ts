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

/*
 * What the user enters is stored until the message is sent, in case the app ends:
 *
 * | The user …                               | Stored is …                                                        |
 * | ---------------------------------------- | ------------------------------------------------------------------ |
 * | writes the message                       | a draft, which is filled in when they write the same message again |
 * | taps "Send", and the server can send it  | the message in the outbox (`outboxCopy`), in place of the draft    |
 * | changes the message after sending failed | the new version in the outbox                                      |
 * | goes back                                | only what is in the outbox                                         |
 * | taps "Cancel"                            | nothing                                                            |
 */

const createInitialState = () => ({
  /** "gone" means that there is no message to show, for example because it was deleted. */
  phase: 'loading' as 'loading' | 'ready' | 'gone',
  request: {} as MessageWrapper,
  /** The message that the user reads, answers or forwards. A new message has none. */
  stored: undefined as StoredMessage | undefined,
  draft: draftFromRequest(),
  /** Whether the user has tapped "Send". Errors aren't shown before that. */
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

const getDraftStore = () => createDraftStore<MessageWrapper>('unfinishedMessages');
let draftKey = '';

/**
 * A new message is recognised by what was filled in for the user. The job number and the address aren't part of the
 * key, because both may change before the message is sent.
 */
const draftKeyOf = ({ action, type, table, tableId, ref, attachids, message }: MessageWrapper): string =>
  JSON.stringify(action === 'New' ? [type, table, tableId, ref, attachids ?? message] : [action, tableId]);

interface OutboxCopy {
  rowId: number;
  /** Tells whether the user has changed the message since it was stored. */
  contentKey: string;
}

let outboxCopy: OutboxCopy | undefined;

const getErrors = (): Partial<MessageDraft> => draftErrors(state.draft, state.request.type);

/**
 * An unchanged message isn't stored again. The server may have received the message, and only the reply was lost. In
 * this case, the recipient would get a new copy as a second message.
 */
async function storeInOutbox(request: MessageWrapper): Promise<OutboxCopy> {
  const contentKey = contentKeyOf(request);
  const isUnchanged = outboxCopy?.contentKey === contentKey;
  if (outboxCopy && isUnchanged) return outboxCopy;
  const newId = await addToOutbox(request, { replacedId: outboxCopy?.rowId });
  return { rowId: newId, contentKey };
}

async function storeDraft(entries: MessageWrapper): Promise<void> {
  if (!outboxCopy) {
    const storedDraft = getDraftStore().get(draftKey);
    return getDraftStore().set(draftKey, { ...storedDraft, ...entries });
  }
  const request = createRequest();
  const hasErrors = Object.keys(getErrors()).length > 0;
  // The spinner is visible while the message is being sent.
  const canBeUpdated = isSentByServer(request) && !hasErrors && !spinner.isSpinning();
  if (canBeUpdated) outboxCopy = await storeInOutbox(request);
}

function updateDraft(texts: Partial<MessageDraft>): Promise<void> {
  state.draft = { ...state.draft, ...texts };
  return storeDraft(texts);
}

function updateOptions(options: MessageWrapper = {}): Promise<void> {
  updateRequest(options);
  return storeDraft(options);
}

function fillFieldsFromDraft(draft: MessageDraft): void {
  draftKey = draftKeyOf(state.request);
  outboxCopy = undefined;
  state.draft = draft;
  initialEntries = serializeEntries();
  const storedEntries = getDraftStore().get(draftKey);
  updateRequest(storedEntries);
  state.draft = draftFromRequest({ ...draft, ...storedEntries });
}

function switchAction(action?: string): void {
  const { chtype: storedType, rpidnumber: jobNumber } = state.stored ?? {};
  const type = storedType || state.request.type;
  updateRequest({ action, attachids: [], attachments: '', type, rpidnumber: jobNumber });
  fillFieldsFromDraft(state.stored ? draftFromMessage(state.stored, action) : state.draft);
}

async function lookup(field: keyof MessageDraft): Promise<void> {
  const chosen = await (field === 'message' ? chooseParagraphs() : chooseRecipients(state.request));
  if (chosen) updateDraft({ [field]: insertIntoField(field, state.draft[field], chosen) });
}

const getStaffCodes = (): string[] => getBufferList('Payemp').map(({ ccode }) => ccode);

function createRequest(): MessageWrapper {
  const { draft } = state;
  const { type, isHtml, isWithoutJob, rpidnumber, attachids, attachments, feedback } = state.request;
  const options = { type, isHtml, isWithoutJob, rpidnumber, attachids, attachments, feedback };
  const body = isHtml ? sanitizeMarkup(draft.message) : draft.message;
  const to = type === 'Message' ? normalizeStaffCodes(draft.to, getStaffCodes()) : draft.to;
  const from = senderOf({ type, from: draft.from });
  return mail.wrapper({ ...draft, ...options, to, from, message: body, action: 'Send', folder: 'sent' });
}

async function discardDraftAndLeave(): Promise<void> {
  const visit = currentVisit();
  getDraftStore().delete(draftKey);
  const [storedCopy] = outboxCopy ? await chat.getByTid(outboxCopy.rowId) : [];
  if (storedCopy && isUnsentMessage(storedCopy)) await removeFromOutbox(storedCopy.tableID);
  if (!visit.hasEnded) await navigate.leavePage();
}

async function goBack(): Promise<void> {
  // A back function is only called once. Set it again, in case the user stays.
  currentVisit().setBackFunction(goBack);
  const hasChanges = () => serializeEntries() !== initialEntries;
  const canLeave = outboxCopy || (await confirmDiscard(hasChanges));
  if (!canLeave) return;
  getDraftStore().delete(draftKey);
  await navigate.leavePage();
}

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

const isReadingOutbox = (): boolean => isReading() && !!state.stored && isUnsentMessage(state.stored);
const sendStoredMessage = () =>
  leavePageWhenSent(spinner.showDuring(() => mail.sendPendingMessage(state.stored!.tableID)));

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

const actions: Command[] = [
  { text: 'Reply', primary: true, visible: () => !isReadingOutbox(), run: () => switchAction('Reply') },
  { text: 'Reply All', visible: () => !isReadingOutbox(), run: () => switchAction('Reply All') },
  { text: 'Forward', run: () => switchAction('Forward') },
  { text: 'Delete', icon: 'trash', iconOnly: true, danger: true, run: deleteMessage },
];

const switchType = (type: string, visible: () => boolean): Command => ({
  text: type,
  visible,
  pressed: () => state.request.type === type,
  run: () => updateOptions({ type }),
});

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

export const messageForm = {
  state,
  actions,
  types,
  footer,
  updateDraft,
  /** A message in the outbox only changes when the user has finished typing. */
  storeDraftWhileTyping: (texts: Partial<MessageDraft>): unknown => !outboxCopy && storeDraft(texts),
  lookup,
  isReading,
  errors: (): Partial<MessageDraft> => (state.showsErrors ? getErrors() : {}),
  selectAttachment: async (): Promise<void> => updateOptions(await selectAttachment(state.request)),

  async show({ visit }: PageEvent): Promise<void> {
    const request = bb.getOnce('messageWrapper'); // the message with which another page has opened this one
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
      shell.isJobBannerVisible = state.stored?.rpidnumber === current.removal.rnumber;
      switchAction(request.action);
    }
    state.phase = request.action === 'New' || state.stored ? 'ready' : 'gone';
  },
  hide: (): unknown => Object.assign(state, createInitialState()),
};
