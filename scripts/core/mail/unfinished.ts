import { unfinishedEntries } from '#session/unfinishedEntries';
import type { MessageWrapper } from './wrapper';

const entries = () => unfinishedEntries<MessageWrapper>('unfinishedMessages');

const named = (guid: string): string[] => {
  const kept = entries();
  return kept.names().filter((name) => kept.get(name)?.guid === guid);
};

/**
 * What a user had entered in a message when a menu, a call or an empty battery led him elsewhere, by what it is about.
 * The rest of it comes anew from where it is opened. Once he has asked for it to be sent, it has the guid of its row in the
 * outbox.
 */
export const unfinished = {
  /** A job may get its number, and its customer another address, before the message is finished. */
  nameOf: ({ action, type, table, tableId, ref, attachids, message }: MessageWrapper): string =>
    JSON.stringify(action === 'New' ? [type, table, tableId, ref, attachids ?? message] : [action, tableId]),

  get: (name = ''): MessageWrapper | undefined => entries().get(name),
  add: (name: string, entered: MessageWrapper): void => entries().set(name, { ...unfinished.get(name), ...entered }),
  delete: (name = ''): void => entries().delete(name),
  /** Of those that their writers have asked for to be sent. */
  guids: (): string[] =>
    entries()
      .names()
      .flatMap((name) => unfinished.get(name)?.guid ?? []),
  /** Whether the writer of this row of the outbox still has it before him. */
  isOpen: (guid: string): boolean => !!named(guid).length,
  /** It has gone, or waits in the outbox alone. */
  forget: (guid: string): void => named(guid).forEach(unfinished.delete),
};
