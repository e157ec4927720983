import { isWithCustomer } from '#core/navigation/history/clientLock';
import { modals } from '#core/view/layers/modals';
import { current } from '#session/current';
import { events } from '#session/events';

const waiting: { username: string; tell(): unknown }[] = [];

/** What is news for the crew waits while a customer holds the phone: it may be about another customer. */
export const forCrew =
  <News>(tell: (news: News) => unknown) =>
  (news: News): void => {
    if (isWithCustomer()) waiting.push({ username: current.sync.username, tell: () => tell(news) });
    else void tell(news);
  };

/**
 * What comes by itself waits for open windows, too: it may lead to another page, which would close them with all that was
 * entered, and under a signature it is a customer who reads it.
 */
export const betweenWindows =
  <News>(tell: (news: News) => unknown) =>
  async (news: News): Promise<void> => {
    const { username } = current.sync;
    await modals.allClosed();
    if (username === current.sync.username) forCrew(tell)(news);
  };

events.on('pageOpens', () => {
  const { username } = current.sync;
  if (!username || isWithCustomer()) return;
  for (const news of waiting.splice(0)) if (news.username === username) void news.tell();
});
