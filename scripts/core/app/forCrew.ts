import { isWithCustomer } from '#core/navigation/history/clientLock';
import { current } from '#session/current';
import { events } from '#session/events';

const waiting: { username: string; tell(): unknown }[] = [];

/** What the crew has to hear at once waits only while a customer holds the phone: it may be about another customer. */
export const forCrew =
  <News>(tell: (news: News) => unknown) =>
  (news: News): void => {
    if (isWithCustomer()) waiting.push({ username: current.sync.username, tell: () => tell(news) });
    else void tell(news);
  };

events.on('pageOpens', () => {
  const { username } = current.sync;
  if (!username || isWithCustomer()) return;
  for (const news of waiting.splice(0)) if (news.username === username) void news.tell();
});
