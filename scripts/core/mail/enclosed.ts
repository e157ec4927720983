import { changeFile } from '#records/files/changeFile';
import type { FileDetails } from '#records/files/file';
import { attachmentName } from './wrapper';

/** Stands before the details of a paper that went along with a message: what somebody was sent is never written over. */
export const SENT = 'Sent ';

type Enclosed = Pick<FileDetails, 'tableID' | 'fitable' | 'fitype' | 'fifilename' | 'fiencoding' | 'fidetails'>;

export const isSent = ({ fidetails }: Pick<Enclosed, 'fidetails'>): boolean => fidetails.startsWith(SENT);

/** What a message says of the files that go along. */
export async function enclosed(files: readonly Enclosed[]) {
  for (const one of files)
    if (one.fitable === 'Reports' && !isSent(one)) await changeFile(one, { fidetails: SENT + one.fidetails });
  return { attachids: files.map(({ tableID }) => tableID), attachments: files.map(attachmentName).join(',') };
}
