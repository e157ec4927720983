import { isWithCustomer } from '#core/navigation/history/clientLock';
import { attempt } from '#core/view/layers/attempt';
import { message } from '#core/view/layers/message';
import { modals } from '#core/view/layers/modals';
import { spinner } from '#core/view/layers/spinner';
import { isAtWork } from '#core/view/pages/atWork';
import { currentVisit } from '#core/view/pages/visit';
import { pause } from '#device/breathe';
import { storage } from '#device/storage';
import { current } from '#session/current';
import { events } from '#session/events';

/*
 * What comes by itself is found only once, so it is kept on the device until its user has read it. It comes when the crew
 * has the phone, nothing else is open or under way, and he is not in the middle of a text or a run of scans: it may lead
 * to another page, which would close a window with all that was entered. One piece at a time: the next one waits until he has left the page where he deals with the last.
 */

/** Answers true when its user goes on to write about it: then it is kept until he has left that page. */
type Tell<News> = (news: News) => unknown;

const MOMENT = 1000;
const tellers = new Map<string, Tell<never>>();

const keyOf = (username: string): string => `crewNews ${username}`;
const read = (username: string): string[] => JSON.parse(storage.get(keyOf(username)) ?? '[]');

/** Known until the app ends, also where the device has no room to keep it. */
const write = (username: string, pieces: readonly string[]): void =>
  void storage.setSecret(keyOf(username), JSON.stringify(pieces)).catch(() => {});

const isBusy = (): boolean => modals.isOpen() || message.isOpen() || spinner.isSpinning() || isAtWork();

/** Answers whether there may be more to tell. */
async function tellNext(): Promise<boolean> {
  while (isBusy()) await pause(MOMENT);
  const { username } = current.sync;
  const [piece] = username && !isWithCustomer() ? read(username) : [];
  if (!piece) return false;
  const [kind, news] = JSON.parse(piece);
  const visit = currentVisit();
  let isWriting: unknown;
  await attempt(kind, async () => {
    isWriting = await tellers.get(kind)?.(news as never);
  });
  // The end of a session closes its questions, too: nobody has read them.
  const forget = () => username === current.sync.username && write(username, read(username).slice(1));
  if (isWriting !== true) forget();
  const next = currentVisit();
  if (next !== visit) await new Promise<void>((resolve) => next.onEnd(resolve));
  if (isWriting === true) forget();
  return true;
}

let isTelling = false;

async function tellAll(): Promise<void> {
  if (isTelling) return;
  isTelling = true;
  while (await tellNext());
  isTelling = false;
}

events.on('pageOpens', () => void tellAll());

/**
 * Hears a kind of news for the user, and tells it when he can read it, be it after a restart: `tell` looks whether it still
 * holds. What he has not read yet does not come twice.
 */
export function untilRead<News>(kind: string, tell: Tell<News>): (news: News) => void {
  tellers.set(kind, tell);
  return (news) => {
    const { username } = current.sync;
    const [piece, pieces] = [JSON.stringify([kind, news]), read(username)];
    if (!pieces.includes(piece)) write(username, [...pieces, piece]);
    void tellAll();
  };
}
