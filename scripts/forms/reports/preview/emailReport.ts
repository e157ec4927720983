import { mail } from '#core/mail/mail';
import { latestJobNumber } from '#database/reading/jobNumbers';
import type { FileSummary } from '#records/files/file';
import { isFineArtCompany } from '#records/jobs/fineArt';
import { removal } from '#records/jobs/removal';
import { getBuffer } from '#session/codes';
import { translate } from '#session/language/translation';
import { varcheck } from '#values/varcheck';
import { documentName, filedDiaryEntryId, type Report } from '../build/section';

/** Removes the ID of the diary entry from the name of a report, because it means nothing to the customer. */
const removeEntryId = (title: string, entryId: string): string => (entryId ? title.replace(`-${entryId}`, '') : title);

export function createReportEmail(pdf: FileSummary, jobNumber: string) {
  const { fidesc: title, ddid: entryId, fiencoding: contentType } = pdf;
  return mail.wrapper({
    number: latestJobNumber(jobNumber),
    isWithoutJob: !jobNumber,
    type: 'Email',
    action: 'New',
    ...mail.attachmentFields([{ ...pdf, fiencoding: contentType || 'application/pdf' }]),
    message: translate('%1 Attached', translate(removeEntryId(title, entryId))),
  });
}

async function createSubjectAndRecipient(report: Report, pdf: FileSummary) {
  const { rp: jobNumber, settings } = report;
  const title = documentName(report);
  const isFeedback = /feedback/i.test(title);
  if (!isFeedback) {
    // Read the job again, because its e-mail address may have been corrected since the report was opened.
    const [job = report.job] = await removal.getByRp(jobNumber);
    const manager = getBuffer('Payemp', job?.rmanager ?? '').record;
    const recipient = isFineArtCompany() ? manager.cemail : job?.remail;
    const shortTitle = translate(removeEntryId(title, filedDiaryEntryId(report)));
    const subject = jobNumber ? `${latestJobNumber(jobNumber)} - ${shortTitle}` : shortTitle;
    return { subject, to: recipient ?? '' };
  }
  // Only feedback about the app is deleted after sending. A customer's feedback about their move stays with the job.
  const isAboutApp = title === 'Feedback' || /tavufeedback/i.test(settings.reviews ?? '');
  return {
    subject: title,
    to: varcheck.isValidEmail(settings.emailto) ? settings.emailto : '',
    feedback: isAboutApp ? pdf.tableID : undefined,
  };
}

export const emailReport = async (report: Report, pdf: FileSummary): Promise<unknown> =>
  mail
    .init({ ...createReportEmail(pdf, report.rp), ...(await createSubjectAndRecipient(report, pdf)) })
    .then(mail.showError);
