import { isSentByOffice } from '#core/mail/automaticMessages';
import { type MailResult, type MessageWrapper, mail, senderOf } from '#core/mail/mail';
import { addToOutbox, isUnsent, removeFromOutbox } from '#core/mail/outbox';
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
import type { Chat } from '#database/rows';
import { chat } from '#records/messages/chat';
import { bb } from '#session/bb';
import { getBufferList } from '#session/codes';
import { createState, current } from '#session/current';
import { createDraftStore } from '#session/draftStore';
import { translate } from '#session/language/translation';
import { selectAttachment } from './attachments';
import { chooseParagraphs, choosePeople } from './choices';
import {
  draftErrors,
  draftFromMessage,
  draftFromRequest,
  insertIntoField,
  type MessageDraft,
  normalizeStaffCodes,
} from './draft';

const blank = () => ({
  phase: 'loading' as 'loading' | 'ready' | 'gone',
  request: {} as MessageWrapper,
  stored: undefined as Chat | undefined,
  draft: draftFromRequest(),
  /** Missing fields are marked only after Send was pressed. */
  isChecked: false,
});

const state = createState(blank());

const isReading = (): boolean => state.request.action === 'Read';
const isWriting = (): boolean => state.phase === 'ready' && !isReading();

function change(more?: MessageWrapper): void {
  state.request = { ...state.request, ...more };
}

const entries = () => JSON.stringify([state.draft, state.request.attachids]);
let opening = entries();

/** What is being written: its writer may look something up elsewhere, or the system may end the app. */
const drafts = () => createDraftStore<MessageWrapper>('unfinishedMessages');
let opened = '';

/** A job may get its number, and its customer another address, before the message is finished. */
const nameOf = ({ action, type, table, tableId, ref, attachids, message }: MessageWrapper): string =>
  JSON.stringify(action === 'New' ? [type, table, tableId, ref, attachids ?? message] : [action, tableId]);

/** What could not be sent, as it lies in the outbox. */
let waiting: { tableID: number; content: string } | undefined;

const problems = (): Partial<MessageDraft> => draftErrors(state.draft, state.request.type);

/** The office may have had it, though its answer was lost: so it is another message only when it says something else. */
async function lodged(request: MessageWrapper): Promise<NonNullable<typeof waiting>> {
  const content = contentKeyOf(request);
  if (waiting?.content === content) return waiting;
  return { tableID: await addToOutbox(request, { replacedId: waiting?.tableID }), content };
}

/** What is typed while it is on its way is not taken for it. */
async function keep(entered: MessageWrapper): Promise<void> {
  if (!waiting) return drafts().set(opened, { ...drafts().get(opened), ...entered });
  const request = outgoing();
  const isWhole = isSentByOffice(request) && !Object.keys(problems()).length;
  if (isWhole && !spinner.isSpinning()) waiting = await lodged(request);
}

function updateDraft(texts: Partial<MessageDraft>): Promise<void> {
  state.draft = { ...state.draft, ...texts };
  return keep(texts);
}

/** The same for what stands in no field. */
function choose(chosen: MessageWrapper = {}): Promise<void> {
  change(chosen);
  return keep(chosen);
}

function begin(draft: MessageDraft): void {
  opened = nameOf(state.request);
  waiting = undefined;
  state.draft = draft;
  opening = entries();
  const entered = drafts().get(opened);
  change(entered);
  state.draft = draftFromRequest({ ...draft, ...entered });
}

function switchAction(action?: string): void {
  // An e-mail is answered by e-mail, a text message by a text message, and either stays with its job.
  const { chtype, rpidnumber } = state.stored ?? {};
  change({ action, attachids: [], attachments: '', type: chtype || state.request.type, rpidnumber });
  begin(state.stored ? draftFromMessage(state.stored, action) : state.draft);
}

async function lookup(field: keyof MessageDraft): Promise<void> {
  const chosen = await (field === 'message' ? chooseParagraphs() : choosePeople(state.request));
  if (chosen) updateDraft({ [field]: insertIntoField(field, state.draft[field], chosen) });
}

const staff = (): string[] => getBufferList('Payemp').map(({ ccode }) => ccode);

function outgoing(): MessageWrapper {
  const { draft } = state;
  const { type, isHtml, isWithoutJob, rpidnumber, attachids, attachments, feedback } = state.request;
  const carried = { type, isHtml, isWithoutJob, rpidnumber, attachids, attachments, feedback };
  const body = isHtml ? sanitizeMarkup(draft.message) : draft.message;
  const to = type === 'Message' ? normalizeStaffCodes(draft.to, staff()) : draft.to;
  const from = senderOf({ type, from: draft.from });
  return mail.wrapper({ ...draft, ...carried, to, from, message: body, action: 'Send', folder: 'sent' });
}

/** Nothing of it stays, but for what the office has. Who has gone on meanwhile is not taken back. */
async function close(): Promise<void> {
  const visit = currentVisit();
  drafts().delete(opened);
  const [stored] = waiting ? await chat.getByTid(waiting.tableID) : [];
  if (stored && isUnsent(stored)) await removeFromOutbox(stored.tableID);
  if (!visit.hasEnded) await navigate.leavePage();
}

async function back(): Promise<void> {
  currentVisit().setBackFunction(back);
  if (!waiting && !(await confirmDiscard(() => entries() !== opening))) return;
  drafts().delete(opened);
  await navigate.leavePage();
}

async function leaveAfter(sending: Promise<MailResult>): Promise<unknown> {
  const result = await currentVisit().throwIfEnded(sending);
  if (mail.hasLeftApp(result)) return close();
  if (waiting) await keep({});
  if (result.status === 'cancelled') return undefined;
  return message.alert('Your message was not sent. Please check your connection details and try again.', {
    title: 'MESSAGE FAILED',
  });
}

const isWaiting = (): boolean => isReading() && !!state.stored && isUnsent(state.stored);
const sendWaiting = () => leaveAfter(spinner.showDuring(() => mail.sendPendingMessage(state.stored!.tableID)));

async function send(): Promise<unknown> {
  const faults = Object.values(problems());
  state.isChecked = true;
  if (faults.length) return message.alert(faults.map((text) => `${translate(text)}\n\n`).join(''), { title: 'Error' });
  const request = outgoing();
  if (!isSentByOffice(request)) return leaveAfter(mail.init(request));
  return leaveAfter(
    spinner.showDuring(async () => {
      waiting = await lodged(request);
      drafts().delete(opened);
      return mail.sendPendingMessage(waiting.tableID);
    }),
  );
}

async function del(): Promise<void> {
  if (await currentVisit().throwIfEnded(mail.del({ tableId: state.stored?.tableID }))) await navigate.leavePage();
}

const actions: Command[] = [
  { text: 'Reply', primary: true, visible: () => !isWaiting(), run: () => switchAction('Reply') },
  { text: 'Reply All', visible: () => !isWaiting(), run: () => switchAction('Reply All') },
  { text: 'Forward', run: () => switchAction('Forward') },
  { text: 'Delete', icon: 'trash', iconOnly: true, danger: true, run: del },
];

const switchType = (type: string, shown: () => boolean): Command => ({
  text: type,
  visible: shown,
  pressed: () => state.request.type === type,
  run: () => choose({ type }),
});

const types = [
  switchType('Message', () => message.hasEmail() || message.SMSType() !== 'Disabled'),
  switchType('Email', message.hasEmail),
];

const footer: Command[] = [
  { text: 'Cancel', run: close },
  { text: 'Insert', visible: () => isWriting() && !state.request.isHtml, run: () => lookup('message') },
  { text: 'Send', icon: 'sent', primary: true, visible: isWriting, run: send },
  { text: 'Send', icon: 'sent', primary: true, visible: isWaiting, run: sendWaiting },
];

/** Where a message is written, and a stored one is read, answered, passed on or deleted. */
export const messageForm = {
  state,
  actions,
  types,
  footer,
  updateDraft,
  /** What is still being typed. */
  keep: (texts: Partial<MessageDraft>): unknown => !waiting && keep(texts),
  lookup,
  isReading,
  errors: (): Partial<MessageDraft> => (state.isChecked ? problems() : {}),
  selectAttachment: async (): Promise<void> => choose(await selectAttachment(state.request)),

  async show({ visit }: PageEvent): Promise<void> {
    const request = bb.getOnce('messageWrapper');
    if (!request) {
      state.phase = 'gone';
      return navigate.leavePage();
    }
    state.request = request;
    visit.setBackFunction(back);
    if (request.action === 'New') {
      begin(draftFromRequest(request));
    } else {
      [state.stored] = await visit.throwIfEnded(chat.getByTid(request.tableId));
      // The job at work would be taken for that of the message.
      shell.banner = state.stored?.rpidnumber === current.removal.rnumber;
      switchAction(request.action);
    }
    state.phase = request.action === 'New' || state.stored ? 'ready' : 'gone';
  },
  hide: (): unknown => Object.assign(state, blank()),
};
