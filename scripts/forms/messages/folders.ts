import { createState } from '#session/current';

const captions: Record<string, string> = {
  inbox: 'Inbox',
  outbox: 'Outbox',
  sent: 'Sent Items',
  saved: 'Saved Items',
  drafts: 'Drafts',
  deleted: 'Deleted Items',
};

export const isFolder = (key = ''): boolean => Object.hasOwn(captions, key);

/** The others are reached by a page's address only. */
export const selectableFolders = ['inbox', 'outbox', 'sent'].map((key) => ({ key, text: captions[key]! }));

/** It lasts from one visit to the next. */
export const messageFilter = createState({ folder: 'inbox', isJob: false });

export const getFolder = (): string => captions[messageFilter.folder]!;
