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

type AttachmentFields = Pick<MessageWrapper, 'attachids' | 'attachments'>;

/** Logos are left out, because they only belong to printed documents. */
const canBeAttached = ({ fifilename: name }: FileSummary): boolean => name !== '' && !/logo/i.test(name);

/** At first, only the files of the message's job are listed. The chosen files keep the order of the taps. */
export async function selectAttachment(request: MessageWrapper): Promise<AttachmentFields | undefined> {
  const allFiles = await currentVisit().throwIfEnded(file.readSummaries());
  const rows = new DataSource<FileSummary>({ search: ['fidesc', 'firef', 'rpidnumber', 'fifilename'] });
  const tickedIds = new ReactiveSet<number>();
  rows.set(allFiles.filter(canBeAttached));
  rows.search(jobNumberOfMessage(request));
  tickedIds.set((request.attachids ?? []).map(Number));
  const attachmentFileListTemplate: RowTemplate<FileSummary> = {
    rowClass: ({ tableID }) => (tickedIds.has(tableID) ? 'selected' : ''),
    row: ({
      tableID,
      fidesc: description,
      fitype: type,
      rpidnumber: jobNumber,
      firef: owner,
      fifilename: name,
    }) => html`
      ${icon(tickedIds.has(tableID) ? 'ticked' : 'unticked')}
      <div>
        <b>${description}</b>
        <span class="sub">${[type, jobNumber, owner].filter(Boolean).join(' · ')}</span>
        <span class="sub">${name}</span>
      </div>`,
  };
  const content = list('attachmentFileList', {
    rows,
    template: attachmentFileListTemplate,
    onTap: ({ tableID }) => tickedIds.toggle(tableID),
    searchable: true,
    emptyText: 'No files to attach',
  });
  const isConfirmed = await modals.show<boolean>((close) => ({
    id: 'attachmentModal',
    title: 'Select Attachment',
    content,
    buttons: [
      { text: 'Cancel', run: () => close() },
      { text: 'Insert', badge: tickedIds.size, run: () => close(true) },
    ],
  }));
  if (!isConfirmed) return undefined;
  const attachedFiles = tickedIds.keys.flatMap((id) => allFiles.filter(({ tableID }) => tableID === id));
  return mail.attachmentFields(attachedFiles);
}
