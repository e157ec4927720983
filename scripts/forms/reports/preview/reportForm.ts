import { media } from '#core/media/media';
import { signature } from '#core/media/signature';
import { applyDiaryMode } from '#core/media/stored/fileSaver';
import { navigate } from '#core/navigation/navigate';
import { testComplete } from '#core/review/completion';
import { sendAllMessages } from '#core/review/messages';
import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import type { PageEvent } from '#core/view/pages/page';
import { currentVisit } from '#core/view/pages/visit';
import { file } from '#records/files/file';
import { bb } from '#session/bb';
import { createState, current } from '#session/current';
import { translate } from '#session/language/translation';
import { createReport, type LoadedReport, loadReport } from '../build/loadReport';
import type { Report } from '../build/section';
import { clearSignatureFiles, type SignatureBox } from '../build/signatures';
import { storeReportDraft } from './drafts';
import { emailReport } from './emailReport';
import { createReportDocument, type ReportDocument } from './reportDocument';
import { storeAsPdf } from './storedReport';

const state = createState({
  loadedReport: undefined as LoadedReport | undefined,
  /** Why the report can't be shown or printed. */
  problem: '',
  /** What the screen shows, drawn for the PDF. Nobody can sign the report before this is ready. */
  reportDocument: undefined as ReportDocument | undefined,
});

const INCOMPLETE = 'A part of this report could not be read, so no PDF is made of it. Please open it again.';
const NO_PDF = 'The PDF of this report could not be made. Please try again.';

/** The latest PDF of the open report. It may still be in the making. */
let storedPdf: ReturnType<typeof storeAsPdf> | undefined;

/** Whether a question was answered since the last PDF was made. */
let hasNewAnswers = false;

/**
 * Sends the messages that the office has attached to answers, for example to a manager after a complaint. This is not
 * done with each answer, because the customer may still add a comment or correct a slip.
 */
function sendMessages(loadedReport: LoadedReport | undefined): void {
  for (const review of loadedReport?.reviews ?? []) void sendAllMessages(review);
}

/** Starts to make the PDF of the open report. The report can be signed as soon as it is drawn for the PDF. */
function startPdf(loadedReport: LoadedReport, options?: Parameters<typeof storeAsPdf>[1]): void {
  hasNewAnswers = false;
  const drawing = createReportDocument(loadedReport);
  drawing
    .then((reportDocument) => state.loadedReport === loadedReport && Object.assign(state, { reportDocument }))
    .catch(file.err);
  storedPdf = storeAsPdf(drawing, options);
}

/** Finishes the tasks of answered reviews, and returns the file with the PDF of what the screen shows. */
async function readCurrentPdf(loadedReport: LoadedReport) {
  const { reviews } = loadedReport;
  await Promise.all(reviews.map((review) => review.waitUntilStored().then(() => testComplete(review))));
  // Without questions, the PDF that was made at the opening is still right. A long report isn't drawn twice.
  if (reviews.length || !(await storedPdf)) startPdf(loadedReport);
  return (await file.getByTid((await storedPdf)?.tableID))[0];
}

/**
 * Returns what to tell the user if a report needs a job, but there is none. Without a job, the report would be a blank
 * form, and a signature on it would belong to nobody. Otherwise returns an empty text.
 */
function explainMissingJob({ job, rp, settings, isWarehouseCall }: Report): string {
  // The key of a report may also be a date. For the feedback about the app, the office can set any word as the key.
  const isOtherKey = /[-/]/.test(rp) || (!!rp && /tavufeedback/i.test(settings.reviews ?? ''));
  const needsJob = settings.rp !== undefined && !isWarehouseCall && !isOtherKey;
  if (job || !needsJob) return '';
  return rp
    ? translate('Job %1 is not on this device. Please go back and check its number.', rp)
    : translate('This report needs a job. Please choose one first.');
}

type PdfRow = NonNullable<Awaited<ReturnType<typeof readCurrentPdf>>>;

/** Waits for the PDF of the open report and hands it to `usePdf`. If there is no PDF, the user is told why. */
async function runWithPdf(usePdf: (row: PdfRow, report: Report) => unknown) {
  const { loadedReport, problem } = state;
  if (!loadedReport) return;
  const findPdf = async () => (loadedReport.isComplete ? readCurrentPdf(loadedReport) : undefined);
  const row = await currentVisit().throwIfEnded(spinner.showDuring(findPdf));
  await (row ? usePdf(row, loadedReport.report) : message.alert(problem || NO_PDF, { title: 'Error loading PDF' }));
}

const sendByEmail = () => runWithPdf((row, report) => emailReport(report, row));

/** Opens the PDF. On Android, the user is then asked whether to send it by e-mail. */
const openPdf = () =>
  runWithPdf(async (row) => {
    await currentVisit().throwIfEnded(media.loadLastMedia(row));
    if (current.platform.platform.toLowerCase() !== 'android' || !message.hasEmail()) return;
    if (await message.askYesNo('Would you like to email this report?', { title: 'Email Report?' })) await sendByEmail();
  });

const commands: Command[] = [
  { text: 'PDF', icon: 'extraPdf', primary: true, enabled: () => !!state.loadedReport, run: openPdf },
  { text: 'Email', icon: 'email', visible: message.hasEmail, enabled: () => !!state.loadedReport, run: sendByEmail },
  { text: 'Back', icon: 'back', run: () => navigate.goBack() },
];

/**
 * Lets somebody sign the report that the screen shows, or delete their signature, and makes its PDF. The report is
 * stored as a draft first, so that the PDF can still be made if the app ends after the signature.
 */
async function sign(loadedReport: LoadedReport, box: SignatureBox): Promise<void> {
  const prepareDraft = async () => {
    const reportDocument = loadedReport.reviews.length
      ? await createReportDocument(loadedReport)
      : state.reportDocument!;
    return { reportDocument, deleteDraft: await storeReportDraft(reportDocument) };
  };
  const { reportDocument, deleteDraft } = await currentVisit().throwIfEnded(spinner.showDuring(prepareDraft));
  const signatureRequest = reportDocument.requests[box.id]!;
  const signatureBefore = signature.findStored(signatureRequest);
  const change = await signature.init(signatureRequest);
  if (change === 'saved') sendMessages(loadedReport);
  const newPdf = change && storeAsPdf(reportDocument, { clearedSignature: signatureBefore?.tableID });
  if (newPdf && state.loadedReport === loadedReport) storedPdf = newPdf;
  // If the PDF fails, keep the draft. The next start of the app tries again.
  const isDone = !newPdf || !!(await newPdf);
  if (isDone) await deleteDraft();
  if (state.loadedReport === loadedReport) state.problem = isDone ? '' : NO_PDF;
}

/** The page that shows a report on the screen. There it can be answered, signed, opened as a PDF and sent by e-mail. */
export const reportForm = {
  state,
  commands,
  sign,

  async show(event: PageEvent) {
    const { isReturn, visit } = event;
    const isDiary = applyDiaryMode(event);
    const settings = bb.get('ReportSettings');
    if (!settings) {
      state.problem = 'No report is chosen. Please choose one under "Print".';
      return;
    }
    const onChange = () => {
      hasNewAnswers = true;
    };
    const report = await visit.throwIfEnded(createReport(settings, { isDiary, onChange, email: sendByEmail }));
    state.problem = explainMissingJob(report);
    if (state.problem) return;
    // If the user comes back from the e-mail, keep the signatures that are on the PDF that they have just sent.
    if (!isReturn) await clearSignatureFiles(report);
    const loadedReport = await visit.throwIfEnded(loadReport(report));
    sendMessages(loadedReport);
    Object.assign(state, { loadedReport, problem: loadedReport.isComplete ? '' : INCOMPLETE });
    if (loadedReport.isComplete) startPdf(loadedReport, { isOnlyViewed: true });
  },

  hide() {
    const { loadedReport } = state;
    sendMessages(loadedReport);
    if (loadedReport?.isComplete && hasNewAnswers) startPdf(loadedReport);
    Object.assign(state, { loadedReport: undefined, problem: '', reportDocument: undefined });
  },
};
