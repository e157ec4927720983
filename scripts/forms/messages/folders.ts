import { createState } from '#session/current';

const folderNames: Record<string, string> = {
  inbox: 'Inbox',
  outbox: 'Outbox',
  sent: 'Sent Items',
  saved: 'Saved Items',
  drafts: 'Drafts',
  deleted: 'Deleted Items',
};

export const isFolder = (key = ''): boolean => Object.hasOwn(folderNames, key);

/** The folders that the user can select. The others only open if the address of the page names them. */
export const selectableFolders = ['inbox', 'outbox', 'sent'].map((key) => ({ key, text: folderNames[key]! }));

export const messageFilter = createState({ folder: 'inbox', isJob: false });

/** Returns the name that the user reads, such as "Sent Items". */
export const getFolder = (): string => folderNames[messageFilter.folder]!;
