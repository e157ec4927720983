import { syncWorker } from '#core/sync/sync';
import { message } from '#core/view/layers/message';
import { isOffline } from '#core/view/layers/networkCheck';
import { chat } from '#records/messages/chat';
import { current } from '#session/current';
import { events } from '#session/events';
import { arrived, leftBehind, lodge, slipOf, unsent } from './outbox';
import { unfinished } from './unfinished';
import type { MessageWrapper } from './wrapper';

declare module '#session/events' {
  interface AppEvents {
    /** The outbox holds a message that the user may take for sent. */
    messageStuck: undefined;
  }
}

const WAITS = 'The message waits in the Outbox and is sent as soon as the office can be reached.';

const loadMail = async () => (await import('./mail')).mail;

/** The newest message of which the user has been told that it waits. */
let lastTold = 0;
let looking: Promise<unknown> | undefined;
events.on('sessionReset', () => {
  [lastTold, looking] = [0, undefined];
});

async function sendQuietly(tableID: number): Promise<boolean> {
  const mail = await loadMail();
  return !isOffline() && mail.hasLeft(await mail.sendWaiting(tableID, { silent: true }));
}

export function goesByOffice({ type, to, mobile }: MessageWrapper): boolean {
  if (type === 'SMS') return !!mobile && message.SMSType() === 'Quillcast';
  return !!to && (type === 'Message' || (type === 'Email' && message.SMTPType() === 'Brantlow'));
}

/**
 * For a message that nobody wrote, and nobody would send again: it waits in the outbox until the office can be reached.
 * `lodged` runs once it lies there. Answers whether it went at once.
 */
export async function sendOrKeep(request: MessageWrapper, lodged?: () => unknown): Promise<boolean> {
  const { username } = current.sync;
  const tableID = await lodge(request, { isAutomatic: true });
  await lodged?.();
  if (username !== current.sync.username) return false;
  const hasGone = await sendQuietly(tableID);
  if (!hasGone) message.popup(WAITS, 'long');
  return hasGone;
}

/** A status update's message holds nobody up. */
export async function sendStatus(update: MessageWrapper): Promise<void> {
  if (goesByOffice(update)) return void (await sendOrKeep(update));
  const { error } = await (await loadMail()).init(update);
  message.popup(error ?? '', 'long');
}

/**
 * For when the office has just answered. What still waits then is told once, or `again` when its user asks: he can send it
 * now. Answers whether there is any to tell.
 */
export async function sendWaitingStatus(again = false): Promise<boolean> {
  const { username } = current.sync;
  await looking;
  if (username && (await arrived()).length) await (await loadMail()).recordArrived();
  for (const row of username ? await unsent() : [])
    if (slipOf(row).isAutomatic && username === current.sync.username) await sendQuietly(row.tableID);
  const left = username && username === current.sync.username ? await leftBehind() : [];
  const newest = left.at(-1)?.tableID ?? 0;
  if (newest <= (again ? 0 : lastTold)) return false;
  lastTold = newest;
  events.emit('messageStuck');
  return true;
}

/** The office may have what was under way when the app was stopped, and then says so with its news. */
async function look(): Promise<void> {
  const rows = (await unsent()).filter((row) => !slipOf(row).isAutomatic);
  // What waits, or has gone, is not offered a second time where it was written.
  const known = await chat.get([{ name: 'guid', op: 'in', val: unfinished.guids() }], { fields: ['guid'] });
  for (const { guid } of known) unfinished.forget(guid);
  if (rows.length && !isOffline()) await syncWorker('ChatSync', 'now');
}

/** Once in a session. */
export async function lookForLeftovers(): Promise<void> {
  if (current.sync.username) looking ??= look();
  await looking;
}
