import { mail } from '#core/mail/mail';
import { latestJobNumber } from '#database/reading/jobNumbers';
import type { FileSummary } from '#records/files/file';
import { isFineArtCompany } from '#records/jobs/fineArt';
import { removal } from '#records/jobs/removal';
import { getBuffer } from '#session/codes';
import { translate } from '#session/language/translation';
import { varcheck } from '#values/varcheck';
import { documentName, filedEntryId, type Report } from '../build/section';

/** As the customer reads it: the office's key of the visit says nothing to him. */
const withoutEntry = (title: string, ddid: string): string => (ddid ? title.replace(`-${ddid}`, '') : title);

/** The e-mail belongs where the report does, whichever job is current. It may wait in the outbox while other offers are made. */
export function createReportEmail(row: FileSummary, job: string) {
  return mail.wrapper({
    number: latestJobNumber(job),
    isWithoutJob: !job,
    type: 'Email',
    action: 'New',
    ...mail.attachmentFields([{ ...row, fiencoding: row.fiencoding || 'application/pdf' }]),
    message: translate('%1 Attached', translate(withoutEntry(row.fidesc, row.ddid))),
  });
}

async function addressed(report: Report, row: FileSummary) {
  const { rp, settings } = report;
  const title = documentName(report);
  if (!/feedback/i.test(title)) {
    // Its address may have been corrected since the report was opened.
    const [job = report.job] = await removal.getByRp(rp);
    const to = isFineArtCompany() ? getBuffer('Payemp', job?.rmanager ?? '').record.cemail : job?.remail;
    const shown = translate(withoutEntry(title, filedEntryId(report)));
    return { subject: rp ? `${latestJobNumber(rp)} - ${shown}` : shown, to: to ?? '' };
  }
  // A customer's feedback on his move is a paper of the job, and stays.
  const isAboutApp = title === 'Feedback' || /tavufeedback/i.test(settings.reviews ?? '');
  return {
    subject: title,
    to: varcheck.isValidEmail(settings.emailto) ? settings.emailto : '',
    feedback: isAboutApp ? row.tableID : undefined,
  };
}

export const emailReport = async (report: Report, row: FileSummary): Promise<unknown> =>
  mail.init({ ...createReportEmail(row, report.rp), ...(await addressed(report, row)) }).then(mail.showError);
