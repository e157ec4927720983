import { html } from 'lit';
import { type MessageWrapper, mail } from '#core/mail/mail';
import { jobNumberOfMessage } from '#core/mail/outbox';
import { icon } from '#core/view/controls/icons';
import { modals } from '#core/view/dialogs/modals';
import { DataSource } from '#core/view/lists/dataSource';
import { list } from '#core/view/lists/list';
import type { RowTemplate } from '#core/view/lists/listRow';
import { ReactiveSet } from '#core/view/lists/reactiveSet';
import { currentVisit } from '#core/view/pages/visit';
import { type FileSummary, file } from '#records/files/file';

type Attached = Pick<MessageWrapper, 'attachids' | 'attachments'>;

const isOffered = ({ fifilename }: FileSummary): boolean => fifilename !== '' && !/logo/i.test(fifilename);

/** Answers the files to go along, in the order in which they were chosen; nothing for a cancel. */
export async function selectAttachment(request: MessageWrapper): Promise<Attached | undefined> {
  const all = await currentVisit().throwIfEnded(file.readSummaries());
  const rows = new DataSource<FileSummary>({ search: ['fidesc', 'firef', 'rpidnumber', 'fifilename'] });
  const chosen = new ReactiveSet<number>();
  rows.set(all.filter(isOffered));
  rows.search(jobNumberOfMessage(request));
  chosen.set((request.attachids ?? []).map(Number));
  const attachmentFileListTemplate: RowTemplate<FileSummary> = {
    rowClass: ({ tableID }) => (chosen.has(tableID) ? 'selected' : ''),
    row: ({ tableID, fidesc, fitype, rpidnumber, firef, fifilename }) => html`
      ${icon(chosen.has(tableID) ? 'ticked' : 'unticked')}
      <div>
        <b>${fidesc}</b>
        <span class="sub">${[fitype, rpidnumber, firef].filter(Boolean).join(' · ')}</span>
        <span class="sub">${fifilename}</span>
      </div>`,
  };
  const content = list('attachmentFileList', {
    rows,
    template: attachmentFileListTemplate,
    onTap: ({ tableID }) => chosen.toggle(tableID),
    searchable: true,
    emptyText: 'No files to attach',
  });
  const isConfirmed = await modals.show<boolean>((close) => ({
    id: 'attachmentModal',
    title: 'Select Attachment',
    content,
    buttons: [
      { text: 'Cancel', run: () => close() },
      { text: 'Insert', badge: chosen.size, run: () => close(true) },
    ],
  }));
  if (!isConfirmed) return undefined;
  const files = chosen.keys.flatMap((id) => all.filter(({ tableID }) => tableID === id));
  return mail.attachmentFields(files);
}
