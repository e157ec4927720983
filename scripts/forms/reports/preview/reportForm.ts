import { media } from '#core/media/media';
import { signature } from '#core/media/signature';
import { worksOnEntry } from '#core/media/stored/keeper';
import { navigate } from '#core/navigation/navigate';
import { signedOrNew } from '#core/pdf/signedOrNew';
import { testComplete } from '#core/review/completion';
import { sendAllMessages } from '#core/review/messages';
import { sync } from '#core/sync/sync';
import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/layers/message';
import { spinner } from '#core/view/layers/spinner';
import type { PageEvent } from '#core/view/pages/page';
import { currentVisit } from '#core/view/pages/visit';
import { file } from '#records/files/file';
import { bb } from '#session/bb';
import { current, drawable } from '#session/current';
import { translate } from '#session/language/translation';
import { type Built, build, reportOf } from '../build/build';
import type { Report } from '../build/section';
import { clearSignatureFiles, requestOf, type SignatureBox } from '../build/signatures';
import { dropDraft, keepDraft } from './drafts';
import { emailReport } from './emailReport';
import { type Paper, paperOf } from './paper';
import { countSignatures, type Printing, storePaper, storeReport } from './storedReport';

const state = drawable({
  built: undefined as Built | undefined,
  problem: '',
  /** The mark of the paper that the screen shows; until it is known, nobody can sign. */
  mark: '',
});

const INCOMPLETE = 'A part of this report could not be read, so no PDF is made of it. Please open it again.';
const EMPTY = 'There is nothing to show in this report yet, so no PDF is made of it.';
const NO_PDF = 'The PDF of this report could not be made. Please try again.';

/** The PDF of what the screen shows, perhaps still in the making. */
let printing: Printing | undefined;

/** Not with each answer: a message would leave before its comment is typed, or a slip of the finger put right. */
function sendMessages(built: Built | undefined): void {
  for (const review of built?.reviews ?? []) void sendAllMessages(review);
}

function follow(own: Printing): void {
  printing = own;
  const isNewest = () => printing === own;
  own.paper.then(({ mark }) => isNewest() && Object.assign(state, { mark })).catch(file.err);
  void own.stored.then((row) => isNewest() && Object.assign(state, { problem: row ? '' : NO_PDF }));
}

function print(built: Built): void {
  if (!built.isComplete || built.isEmpty) return;
  const own = storeReport(built);
  if (built === state.built) follow(own);
}

async function newestPdf(built: Built) {
  const read = async () => (await file.getByTid((await printing?.stored)?.tableID))[0];
  await Promise.all(built.reviews.map((review) => review.settled().then(() => testComplete(review))));
  // Only questions change unannounced; a long listing is not drawn twice.
  const ready = built.reviews.length ? undefined : await read();
  if (ready) return ready;
  print(built);
  return read();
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

/** Reads what the report says now. `prepare` runs before that, and only where there is something to be read. */
async function read(
  { settings, isDiary }: Pick<Report, 'settings' | 'isDiary'>,
  prepare?: (report: Report) => Promise<void>,
): Promise<Built | undefined> {
  const visit = currentVisit();
  let built: Built | undefined;
  const changed = () => built && print(built);
  const report = await visit.keep(reportOf(settings, { isDiary, changed, email }));
  const problem = lacking(report);
  if (problem) return void Object.assign(state, { problem });
  await prepare?.(report);
  built = await visit.keep(build(report));
  return built;
}

function show(built: Built): void {
  printing = undefined;
  Object.assign(state, { built, mark: '', problem: built.isComplete ? (built.isEmpty ? EMPTY : '') : INCOMPLETE });
  print(built);
}

const NEWS = 'This report says something else by now. Please read it again.';

/**
 * Prices and answers may have come since the report was read. Where it says something else, that is what shows now, unless
 * the user wants the paper as it was.
 */
async function hasNews({ report }: Built, { mark }: Paper, isWanted = async () => false): Promise<boolean> {
  const visit = currentVisit();
  const now = await spinner.during(() => read(report));
  if (!now) return true;
  if ((await visit.keep(spinner.during(() => paperOf(now)))).mark === mark || (await isWanted())) return false;
  show(now);
  await message.alert(NEWS, { title: 'The Report Has Changed' });
  return true;
}

/** Hands out the PDF of what the screen shows, once that is found to be true. */
async function withPdf(use: (row: NonNullable<Awaited<ReturnType<typeof newestPdf>>>, built: Built) => unknown) {
  const { built } = state;
  if (!built) return;
  const visit = currentVisit();
  const row = await visit.keep(spinner.during(() => newestPdf(built)));
  const paper = row && (await visit.keep(printing!.paper));
  if (!paper) return void (await message.alert(state.problem || NO_PDF, { title: 'Error loading PDF' }));
  const isWanted = async () => (await countSignatures(paper)) > 0 && (await signedOrNew()) === 'signed';
  if (!(await hasNews(built, paper, isWanted))) await use(row, built);
}

const email = () => withPdf((row, { report }) => emailReport(report, row));

const view = () =>
  withPdf(async (row) => {
    await currentVisit().keep(media.loadLastMedia(row));
    if (current.platform.platform.toLowerCase() !== 'android' || !message.hasEmail()) return;
    if (await message.agrees('Would you like to email this report?', { title: 'Email Report?' })) await email();
  });

const commands: Command[] = [
  { text: 'PDF', icon: 'extraPdf', primary: true, enabled: () => !!state.built, run: view },
  { text: 'Email', icon: 'email', shown: message.hasEmail, enabled: () => !!state.built, run: email },
  { text: 'Back', icon: 'back', run: () => navigate.goBack() },
];

async function hasNoDoubt({ doubts }: Built): Promise<boolean> {
  for (const doubt of doubts) {
    if (!(await message.agrees(doubt, { title: 'Before You Sign', buttons: ['Sign Anyway', 'Cancel'] }))) return false;
  }
  return true;
}

const requestFor = (built: Built, box: SignatureBox) => ({ ...requestOf(built.report, box), paper: state.mark });

/** Has the paper signed that the screen shows at this moment: it is written down before the pen is handed over. */
async function sign(built: Built, box: SignatureBox): Promise<void> {
  // An answer that was typed last is on its way to the database.
  if (built.reviews.length) print(built);
  const paper = await currentVisit().keep(spinner.during(async () => printing?.paper));
  if (!paper) return;
  const request = { ...requestOf(built.report, box), paper: paper.mark };
  if (!signature.given(request)) {
    if ((await hasNews(built, paper)) || !(await currentVisit().keep(hasNoDoubt(built)))) return;
    await keepDraft(paper);
  }
  const change = await signature.init(request);
  if (change === 'saved') sendMessages(built);
  const stored = change && storePaper(paper);
  if (stored) sync.holdFiles(stored);
  if (stored && state.built === built) follow({ paper: Promise.resolve(paper), stored });
  if (!stored || (await stored)) await dropDraft(paper);
  // The pad may have been open for minutes. What was signed is filed as it was.
  if (change === 'saved' && state.built === built) await hasNews(built, paper);
}

export const reportForm = {
  state,
  commands,
  requestFor,
  sign,

  async show(event: PageEvent) {
    const { isReturn } = event;
    const isDiary = worksOnEntry(event);
    const settings = bb.get('ReportSettings');
    if (!settings) {
      state.problem = 'No report is chosen. Please choose one under "Print".';
      return;
    }
    // Coming back from the e-mail must not take the signatures off the PDF that was just sent.
    const built = await read({ settings, isDiary }, isReturn ? undefined : clearSignatureFiles);
    if (!built) return;
    sendMessages(built);
    show(built);
  },

  hide() {
    sendMessages(state.built);
    printing = undefined;
    Object.assign(state, { built: undefined, problem: '', mark: '' });
  },
};
