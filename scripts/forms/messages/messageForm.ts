import { type MailResult, type MessageWrapper, mail } from '#core/mail/mail';
import { isUnsent } from '#core/mail/outbox';
import { goesByOffice } from '#core/mail/postman';
import { unfinished } from '#core/mail/unfinished';
import { navigate } from '#core/navigation/navigate';
import type { Command } from '#core/view/controls/commands';
import { cleanMarkup } from '#core/view/controls/richText';
import { attempt } from '#core/view/layers/attempt';
import { entryGuard } from '#core/view/layers/entryGuard';
import { message } from '#core/view/layers/message';
import { spinner } from '#core/view/layers/spinner';
import type { PageEvent } from '#core/view/pages/page';
import { currentVisit } from '#core/view/pages/visit';
import { shell } from '#core/view/shell/shellState';
import type { Chat } from '#database/rows';
import { chat } from '#records/messages/chat';
import { bb } from '#session/bb';
import { getBufferList, getSetting } from '#session/codes';
import { current, drawable } from '#session/current';
import { translate } from '#session/language/translation';
import { selectAttachment } from './attachments';
import { chooseParagraphs, choosePeople } from './choices';
import { type Draft, draftFrom, draftOf, problemsOf, withChosen, withCodes } from './draft';
import { lodged } from './lodged';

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

const entries = () => [state.draft, state.request.attachids];
let guard = entryGuard(entries);

let opened = '';

/** Until it has been sent or given up, its writer has to know that it is waiting for him. */
let isPending = false;

const problems = (texts?: Partial<Draft>): Partial<Draft> =>
  problemsOf({ ...state.draft, ...texts }, state.request.type, staff());

/** Whether it lies in the outbox, and could be sent as it stands. What is on its way stays as it was. */
const waits = (texts?: Partial<Draft>): boolean =>
  isPending && !!lodged.row() && isWriting() && goesByOffice(outgoing(texts)) && !Object.keys(problems(texts)).length;

/** What is entered is still there when the same message is opened again, be it after a restart, or lies in the outbox. */
function keep(entered: MessageWrapper, texts?: Partial<Draft>): void {
  unfinished.add(opened, entered);
  if (waits(texts)) void lodged.write(opened, outgoing(texts));
}

function fill(texts: Partial<Draft>): void {
  state.draft = { ...state.draft, ...texts };
  keep(texts);
}

/** The same for what stands in no field. */
function choose(chosen: MessageWrapper = {}): void {
  change(chosen);
  keep(chosen);
}

function begin(draft: Draft): void {
  opened = unfinished.nameOf(state.request);
  isPending = true;
  lodged.forget();
  state.draft = draft;
  guard = entryGuard(entries);
  const entered = unfinished.get(opened);
  change(entered);
  state.draft = draftOf({ ...draft, ...entered });
}

/** The text has gone, or is wanted no more. */
function finish(name = opened): void {
  unfinished.delete(name);
  if (name !== opened) return;
  isPending = false;
  lodged.forget();
  guard = entryGuard(entries);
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

/** A colleague's reply needs the staff code, which a message to the office gets when it names no sender. */
function sender(): string | undefined {
  if (state.request.type === 'Message') return undefined;
  const override = message.SMTPType().toLowerCase() === 'brantlow' && getSetting('EmailOverride').value;
  return override || state.draft.from || current.user.cemail;
}

/** Who has written to the user can be answered, whether or not he is on the list. */
const staff = (): string[] => [...getBufferList('Payemp').map(({ ccode }) => ccode), state.stored?.chfrom ?? ''];

function outgoing(texts?: Partial<Draft>): MessageWrapper {
  const draft = { ...state.draft, ...texts };
  const { type, isHtml, isJobless, rpidnumber, attachids, attachments, afterSent } = state.request;
  const carried = { type, isHtml, isJobless, rpidnumber, attachids, attachments, afterSent };
  const body = isHtml ? cleanMarkup(draft.message) : draft.message;
  const to = type === 'Message' ? withCodes(draft.to, staff()) : draft.to;
  const written = { ...draft, ...carried, to, from: sender(), message: body };
  return mail.wrapper({ ...written, action: 'Send', folder: 'sent' });
}

async function leave(): Promise<void> {
  currentVisit().setBackFunction(leave);
  if (!waits()) {
    if (!(await guard.mayClose())) return;
    void attempt('Message', lodged.takeBack);
    finish();
  }
  await navigate.leavePage();
}

async function leaveAfter(sending: Promise<MailResult>): Promise<unknown> {
  const [visit, name, kept] = [currentVisit(), opened, lodged.row()];
  isPending = false;
  const result = await sending;
  if (mail.hasLeft(result)) finish(name);
  if (mail.hasLeft(result)) return visit.isOver || navigate.leavePage();
  if (visit.isOver && kept) return lodged.putDown(name, kept);
  isPending = true;
  if (waits()) void lodged.write(opened, outgoing());
  if (result.status === 'cancelled') return undefined;
  return message.alert('Your message was not sent. Please check your connection details and try again.', {
    title: 'MESSAGE FAILED',
    about: waits() ? translate('When you leave this page, it waits in your Outbox.') : undefined,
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
  const row = lodged.write(opened, request);
  return leaveAfter(spinner.during(() => mail.sendWaiting(row, request)));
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
  { text: 'Cancel', run: leave },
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
  keep: (texts: Partial<Draft>): void => keep(texts, texts),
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
    visit.setBackFunction(leave);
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
  hide(): void {
    if (isPending && isWriting()) {
      if (!waits()) void attempt('Message', lodged.takeBack);
      if (state.draft.message) void attempt('Message', () => lodged.putDown(opened));
    }
    Object.assign(state, blank());
  },
};
