import { type MailResult, type MessageWrapper, mail, senderOf } from '#core/mail/mail';
import { isUnsent, lodge, withdraw } from '#core/mail/outbox';
import { goesByOffice } from '#core/mail/postman';
import { contentOf } from '#core/mail/wrapper';
import { navigate } from '#core/navigation/navigate';
import type { Command } from '#core/view/controls/commands';
import { cleanMarkup } from '#core/view/controls/richText';
import { mayDiscard } from '#core/view/layers/mayDiscard';
import { message } from '#core/view/layers/message';
import { spinner } from '#core/view/layers/spinner';
import type { PageEvent } from '#core/view/pages/page';
import { currentVisit } from '#core/view/pages/visit';
import { shell } from '#core/view/shell/shellState';
import type { Chat } from '#database/rows';
import { chat } from '#records/messages/chat';
import { bb } from '#session/bb';
import { getBufferList } from '#session/codes';
import { current, drawable } from '#session/current';
import { translate } from '#session/language/translation';
import { unfinishedEntries } from '#session/unfinishedEntries';
import { selectAttachment } from './attachments';
import { chooseParagraphs, choosePeople } from './choices';
import { type Draft, draftFrom, draftOf, problemsOf, withChosen, withCodes } from './draft';

const blank = () => ({
  phase: 'loading' as 'loading' | 'ready' | 'gone',
  request: {} as MessageWrapper,
  stored: undefined as Chat | undefined,
  draft: draftOf(),
  /** Missing fields are marked only after Send was pressed. */
  isChecked: false,
});

const state = drawable(blank());

const isReading = (): boolean => state.request.action === 'Read';
const isWriting = (): boolean => state.phase === 'ready' && !isReading();

function change(more?: MessageWrapper): void {
  state.request = { ...state.request, ...more };
}

const entries = () => JSON.stringify([state.draft, state.request.attachids]);
let opening = entries();

/** What is being written: its writer may look something up elsewhere, or the system may end the app. */
const drafts = () => unfinishedEntries<MessageWrapper>('unfinishedMessages');
let opened = '';

/** A job may get its number, and its customer another address, before the message is finished. */
const nameOf = ({ action, type, table, tableId, ref, attachids, message }: MessageWrapper): string =>
  JSON.stringify(action === 'New' ? [type, table, tableId, ref, attachids ?? message] : [action, tableId]);

/** What could not be sent, as it lies in the outbox. */
let waiting: { tableID: number; content: string } | undefined;

const problems = (): Partial<Draft> => problemsOf(state.draft, state.request.type);

/** The office may have had it, though its answer was lost: so it is another message only when it says something else. */
async function lodged(request: MessageWrapper): Promise<NonNullable<typeof waiting>> {
  const content = contentOf(request);
  if (waiting?.content === content) return waiting;
  return { tableID: await lodge(request, { before: waiting?.tableID }), content };
}

/** What is typed while it is on its way is not taken for it. */
async function keep(entered: MessageWrapper): Promise<void> {
  if (!waiting) return drafts().set(opened, { ...drafts().get(opened), ...entered });
  const request = outgoing();
  const isWhole = goesByOffice(request) && !Object.keys(problems()).length;
  if (isWhole && !spinner.isSpinning()) waiting = await lodged(request);
}

function fill(texts: Partial<Draft>): Promise<void> {
  state.draft = { ...state.draft, ...texts };
  return keep(texts);
}

/** The same for what stands in no field. */
function choose(chosen: MessageWrapper = {}): Promise<void> {
  change(chosen);
  return keep(chosen);
}

function begin(draft: Draft): void {
  opened = nameOf(state.request);
  waiting = undefined;
  state.draft = draft;
  opening = entries();
  const entered = drafts().get(opened);
  change(entered);
  state.draft = draftOf({ ...draft, ...entered });
}

function switchAction(action?: string): void {
  // An e-mail is answered by e-mail, a text message by a text message, and either stays with its job.
  const { chtype, rpidnumber } = state.stored ?? {};
  change({ action, attachids: [], attachments: '', type: chtype || state.request.type, rpidnumber });
  begin(state.stored ? draftFrom(state.stored, action) : state.draft);
}

async function lookup(field: keyof Draft): Promise<void> {
  const chosen = await (field === 'message' ? chooseParagraphs() : choosePeople(state.request));
  if (chosen) fill({ [field]: withChosen(field, state.draft[field], chosen) });
}

const staff = (): string[] => getBufferList('Payemp').map(({ ccode }) => ccode);

function outgoing(): MessageWrapper {
  const { draft } = state;
  const { type, isHtml, isJobless, rpidnumber, attachids, attachments, feedback } = state.request;
  const carried = { type, isHtml, isJobless, rpidnumber, attachids, attachments, feedback };
  const body = isHtml ? cleanMarkup(draft.message) : draft.message;
  const to = type === 'Message' ? withCodes(draft.to, staff()) : draft.to;
  const from = senderOf({ type, from: draft.from });
  return mail.wrapper({ ...draft, ...carried, to, from, message: body, action: 'Send', folder: 'sent' });
}

/** Nothing of it stays, but for what the office has. Who has gone on meanwhile is not taken back. */
async function close(): Promise<void> {
  const visit = currentVisit();
  drafts().delete(opened);
  const [stored] = waiting ? await chat.getByTid(waiting.tableID) : [];
  if (stored && isUnsent(stored)) await withdraw(stored.tableID);
  if (!visit.isOver) await navigate.leavePage();
}

async function back(): Promise<void> {
  currentVisit().setBackFunction(back);
  if (!waiting && !(await mayDiscard(() => entries() !== opening))) return;
  drafts().delete(opened);
  await navigate.leavePage();
}

async function leaveAfter(sending: Promise<MailResult>): Promise<unknown> {
  const result = await currentVisit().keep(sending);
  if (mail.hasLeft(result)) return close();
  if (waiting) await keep({});
  if (result.status === 'cancelled') return undefined;
  return message.alert('Your message was not sent. Please check your connection details and try again.', {
    title: 'MESSAGE FAILED',
  });
}

const isWaiting = (): boolean => isReading() && !!state.stored && isUnsent(state.stored);
const sendWaiting = () => leaveAfter(spinner.during(() => mail.sendWaiting(state.stored!.tableID)));

async function send(): Promise<unknown> {
  const faults = Object.values(problems());
  state.isChecked = true;
  if (faults.length) return message.alert(faults.map((text) => `${translate(text)}\n\n`).join(''), { title: 'Error' });
  const request = outgoing();
  if (!goesByOffice(request)) return leaveAfter(mail.init(request));
  return leaveAfter(
    spinner.during(async () => {
      waiting = await lodged(request);
      drafts().delete(opened);
      return mail.sendWaiting(waiting.tableID);
    }),
  );
}

async function del(): Promise<void> {
  if (await currentVisit().keep(mail.del({ tableId: state.stored?.tableID }))) await navigate.leavePage();
}

const actions: Command[] = [
  { text: 'Reply', primary: true, shown: () => !isWaiting(), run: () => switchAction('Reply') },
  { text: 'Reply All', shown: () => !isWaiting(), run: () => switchAction('Reply All') },
  { text: 'Forward', run: () => switchAction('Forward') },
  { text: 'Delete', icon: 'trash', iconOnly: true, danger: true, run: del },
];

const switchType = (type: string, shown: () => boolean): Command => ({
  text: type,
  shown,
  pressed: () => state.request.type === type,
  run: () => choose({ type }),
});

const types = [
  switchType('Message', () => message.hasEmail() || message.SMSType() !== 'Disabled'),
  switchType('Email', message.hasEmail),
];

const footer: Command[] = [
  { text: 'Cancel', run: close },
  { text: 'Insert', shown: () => isWriting() && !state.request.isHtml, run: () => lookup('message') },
  { text: 'Send', icon: 'sent', primary: true, shown: isWriting, run: send },
  { text: 'Send', icon: 'sent', primary: true, shown: isWaiting, run: sendWaiting },
];

/** Where a message is written, and a stored one is read, answered, passed on or deleted. */
export const messageForm = {
  state,
  actions,
  types,
  footer,
  fill,
  /** What is still being typed. */
  keep: (texts: Partial<Draft>): unknown => !waiting && keep(texts),
  lookup,
  isReading,
  problems: (): Partial<Draft> => (state.isChecked ? problems() : {}),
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
      begin(draftOf(request));
    } else {
      [state.stored] = await visit.keep(chat.getByTid(request.tableId));
      // The job at work would be taken for that of the message.
      shell.banner = state.stored?.rpidnumber === current.removal.rnumber;
      switchAction(request.action);
    }
    state.phase = request.action === 'New' || state.stored ? 'ready' : 'gone';
  },
  hide: (): unknown => Object.assign(state, blank()),
};
