import { unfinishedEntries } from '#session/unfinishedEntries';
import type { MessageWrapper } from './wrapper';

const entries = () => unfinishedEntries<MessageWrapper>('unfinishedMessages');

/**
 * What a user had entered in a message when a menu, a call or an empty battery led him elsewhere, by what it is about.
 * The rest of it comes anew from where it is opened.
 */
export const unfinished = {
  /** A job may get its number, and its customer another address, before the message is finished. */
  nameOf: ({ action, type, table, tableId, ref, attachids, message }: MessageWrapper): string =>
    JSON.stringify(action === 'New' ? [type, table, tableId, ref, attachids ?? message] : [action, tableId]),

  get: (name = ''): MessageWrapper | undefined => entries().get(name),
  add: (name: string, entered: MessageWrapper): void => entries().set(name, { ...unfinished.get(name), ...entered }),
  delete: (name = ''): void => entries().delete(name),
  /** What their writers have asked to be sent, with the words that they have typed since. */
  wanted: (): MessageWrapper[] => {
    const kept = entries();
    return kept.names().flatMap((name) => {
      const { wanted, subject = wanted?.subject, message } = kept.get(name) ?? {};
      return wanted ? { ...wanted, subject, message: (!wanted.isHtml && message) || wanted.message } : [];
    });
  },
};
