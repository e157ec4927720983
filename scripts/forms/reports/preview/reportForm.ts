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
import { storeDraft } from './drafts';
import { emailReport } from './emailReport';
import { createReportDocument, type ReportDocument } from './reportDocument';
import { storeAsPdf } from './storedReport';

const state = createState({
  loadedReport: undefined as LoadedReport | undefined,
  problem: '',
  /** What the screen shows, as it stands on paper; until that is known, nobody can sign. */
  reportDocument: undefined as ReportDocument | undefined,
});

const INCOMPLETE = 'A part of this report could not be read, so no PDF is made of it. Please open it again.';
const NO_PDF = 'The PDF of this report could not be made. Please try again.';

/** The PDF of what the screen shows, perhaps still in the making. */
let stored: ReturnType<typeof storeAsPdf> | undefined;

/** A question was answered since the last PDF. */
let isAnswered = false;

/** Not with each answer: a message would leave before its comment is typed, or a slip of the finger put right. */
function sendMessages(built: LoadedReport | undefined): void {
  for (const review of built?.reviews ?? []) void sendAllMessages(review);
}

function print(built: LoadedReport, how?: Parameters<typeof storeAsPdf>[1]): void {
  isAnswered = false;
  const reportDocument = createReportDocument(built);
  reportDocument
    .then((ready) => state.loadedReport === built && Object.assign(state, { reportDocument: ready }))
    .catch(file.err);
  stored = storeAsPdf(reportDocument, how);
}

async function newestPdf(built: LoadedReport) {
  await Promise.all(built.reviews.map((review) => review.waitUntilStored().then(() => testComplete(review))));
  // Only questions change unannounced; a long listing is not drawn twice.
  if (built.reviews.length || !(await stored)) print(built);
  return (await file.getByTid((await stored)?.tableID))[0];
}

/** Without its job a report is a blank form, and what is signed in it belongs to nobody. */
function lacking({ job, rp, settings, isWarehouseCall }: Report): string {
  // The feedback about the app may go by any word.
  const isOwnKey = /[-/]/.test(rp) || (!!rp && /tavufeedback/i.test(settings.reviews ?? ''));
  const isOfJob = settings.rp !== undefined && !isWarehouseCall && !isOwnKey;
  if (job || !isOfJob) return '';
  return rp
    ? translate('Job %1 is not on this device. Please go back and check its number.', rp)
    : translate('This report needs a job. Please choose one first.');
}

/** Hands out the PDF of what the screen shows. */
async function withPdf(use: (row: NonNullable<Awaited<ReturnType<typeof newestPdf>>>, report: Report) => unknown) {
  const { loadedReport, problem } = state;
  if (!loadedReport) return;
  const find = async () => (loadedReport.isComplete ? newestPdf(loadedReport) : undefined);
  const row = await currentVisit().throwIfEnded(spinner.showDuring(find));
  await (row ? use(row, loadedReport.report) : message.alert(problem || NO_PDF, { title: 'Error loading PDF' }));
}

const email = () => withPdf((row, report) => emailReport(report, row));

const view = () =>
  withPdf(async (row) => {
    await currentVisit().throwIfEnded(media.loadLastMedia(row));
    if (current.platform.platform.toLowerCase() !== 'android' || !message.hasEmail()) return;
    if (await message.askYesNo('Would you like to email this report?', { title: 'Email Report?' })) await email();
  });

const commands: Command[] = [
  { text: 'PDF', icon: 'extraPdf', primary: true, enabled: () => !!state.loadedReport, run: view },
  { text: 'Email', icon: 'email', visible: message.hasEmail, enabled: () => !!state.loadedReport, run: email },
  { text: 'Back', icon: 'back', run: () => navigate.goBack() },
];

/** Has the paper signed that the screen shows: it is written down before the pen is handed over. */
async function sign(built: LoadedReport, box: SignatureBox): Promise<void> {
  const prepare = async () => {
    const paper = built.reviews.length ? await createReportDocument(built) : state.reportDocument!;
    return { paper, dropDraft: await storeDraft(paper) };
  };
  const { paper, dropDraft } = await currentVisit().throwIfEnded(spinner.showDuring(prepare));
  const request = paper.requests[box.id]!;
  const before = signature.findStored(request);
  const change = await signature.init(request);
  if (change === 'saved') sendMessages(built);
  const filed = change && storeAsPdf(paper, { clearedSignature: before?.tableID });
  if (filed && state.loadedReport === built) stored = filed;
  const isFiled = !filed || !!(await filed);
  if (isFiled) await dropDraft();
  if (state.loadedReport === built) state.problem = isFiled ? '' : NO_PDF;
}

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
    const changed = () => {
      isAnswered = true;
    };
    const report = await visit.throwIfEnded(createReport(settings, { isDiary, onChange: changed, email }));
    state.problem = lacking(report);
    if (state.problem) return;
    // Coming back from the e-mail must not take the signatures off the PDF that was just sent.
    if (!isReturn) await clearSignatureFiles(report);
    const loadedReport = await visit.throwIfEnded(loadReport(report));
    sendMessages(loadedReport);
    Object.assign(state, { loadedReport, problem: loadedReport.isComplete ? '' : INCOMPLETE });
    if (loadedReport.isComplete) print(loadedReport, { isOnlyViewed: true });
  },

  hide() {
    const { loadedReport } = state;
    sendMessages(loadedReport);
    if (loadedReport?.isComplete && isAnswered) print(loadedReport);
    Object.assign(state, { loadedReport: undefined, problem: '', reportDocument: undefined });
  },
};
