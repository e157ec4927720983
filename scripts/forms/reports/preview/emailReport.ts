import { mail } from '#core/mail/mail';
import { latestJobNumber } from '#database/reading/jobNumbers';
import type { FileSummary } from '#records/files/file';
import { isFineArtCompany } from '#records/jobs/fineArt';
import { removal } from '#records/jobs/removal';
import { getBuffer } from '#session/codes';
import { translate } from '#session/language/translation';
import { varcheck } from '#values/varcheck';
import { documentName, filedDiaryEntryId, type Report } from '../build/section';

/** Removes the id of the diary entry from the name of a report, because it means nothing to the customer. */
const removeEntryId = (title: string, ddid: string): string => (ddid ? title.replace(`-${ddid}`, '') : title);

/**
 * Returns an e-mail with the report attached. The e-mail belongs to the job of the report, even if the user has
 * selected another job since. Without a job number, it belongs to no job.
 */
export function createReportEmail(row: FileSummary, job: string) {
  return mail.wrapper({
    number: latestJobNumber(job),
    isWithoutJob: !job,
    type: 'Email',
    action: 'New',
    ...mail.attachmentFields([{ ...row, fiencoding: row.fiencoding || 'application/pdf' }]),
    message: translate('%1 Attached', translate(removeEntryId(row.fidesc, row.ddid))),
  });
}

/**
 * Returns the subject and the recipient of a report's e-mail. A report goes to the customer, or to the manager of the
 * job at a company for fine art. Feedback goes to the address that the office has set for it.
 */
async function createSubjectAndRecipient(report: Report, row: FileSummary) {
  const { rp, settings } = report;
  const title = documentName(report);
  if (!/feedback/i.test(title)) {
    // Read the job again, because its address may have been corrected since the report was opened.
    const [job = report.job] = await removal.getByRp(rp);
    const to = isFineArtCompany() ? getBuffer('Payemp', job?.rmanager ?? '').record.cemail : job?.remail;
    const shortTitle = translate(removeEntryId(title, filedDiaryEntryId(report)));
    return { subject: rp ? `${latestJobNumber(rp)} - ${shortTitle}` : shortTitle, to: to ?? '' };
  }
  // Only feedback about the app is deleted after sending. A customer's feedback about their move stays with the job.
  const isAboutApp = title === 'Feedback' || /tavufeedback/i.test(settings.reviews ?? '');
  return {
    subject: title,
    to: varcheck.isValidEmail(settings.emailto) ? settings.emailto : '',
    feedback: isAboutApp ? row.tableID : undefined,
  };
}

/** Opens a new e-mail with the PDF of a report. If the office doesn't want e-mails to be edited, it is sent at once. */
export const emailReport = async (report: Report, row: FileSummary): Promise<unknown> =>
  mail
    .init({ ...createReportEmail(row, report.rp), ...(await createSubjectAndRecipient(report, row)) })
    .then(mail.showError);
