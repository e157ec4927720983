import { media } from '#core/media/media';
import { navigate } from '#core/navigation/navigate';
import type { PdfFile } from '#core/pdf/exportToPdf';
import { testComplete } from '#core/review/completion';
import { sendAllMessages } from '#core/review/messages';
import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/layers/message';
import { spinner } from '#core/view/layers/spinner';
import type { PageEvent } from '#core/view/pages/page';
import { currentVisit } from '#core/view/pages/visit';
import { file } from '#records/files/file';
import { remcost } from '#records/items/remcost';
import { bb } from '#session/bb';
import { current, drawable } from '#session/current';
import { type Built, build, reportOf } from '../build/build';
import type { Report } from '../build/section';
import { clearSignatureFiles } from '../build/signatures';
import type { Opening } from './earlier';
import { emailReport } from './emailReport';
import { storeReport } from './storedReport';

const state = drawable({ built: undefined as Built | undefined, problem: '' });

const INCOMPLETE = 'A part of this report could not be read, so no PDF is made of it. Please open it again.';
const NO_PDF = 'The PDF of this report could not be made. Please try again.';

/** The PDF of what the screen shows, perhaps still in the making. */
let stored: Promise<PdfFile | undefined> | undefined;

const openings = new WeakMap<Built, Opening>();

/** The e-mail is written on another page: who comes back from there has not opened the report anew. */
let leftForEmail: Opening | undefined;

/** Not with each answer: a message would leave before its comment is typed, or a slip of the finger put right. */
function sendMessages(built: Built | undefined): void {
  for (const review of built?.reviews ?? []) void sendAllMessages(review);
}

function print(built: Built): void {
  if (!built.isComplete) return;
  const own = storeReport(built, openings.get(built)!);
  if (built !== state.built) return;
  stored = own;
  void own.then((row) => {
    if (stored === own) state.problem = row ? '' : NO_PDF;
  });
}

async function newestPdf(built: Built) {
  const read = async () => (await file.getByTid((await stored)?.tableID))[0];
  await Promise.all(built.reviews.map((review) => review.settled().then(() => testComplete(review))));
  // Only questions change unannounced; a long listing is not drawn twice.
  const ready = built.reviews.length ? undefined : await read();
  if (ready) return ready;
  print(built);
  return read();
}

async function withPdf(use: (row: NonNullable<Awaited<ReturnType<typeof newestPdf>>>, built: Built) => unknown) {
  const { built } = state;
  if (!built) return;
  const row = await currentVisit().keep(spinner.during(() => newestPdf(built)));
  await (row ? use(row, built) : message.alert(state.problem || NO_PDF, { title: 'Error loading PDF' }));
}

function compose(row: Parameters<typeof emailReport>[1], built: Built): Promise<unknown> {
  leftForEmail = openings.get(built);
  return emailReport(built.report, row);
}

const email = () => withPdf(compose);

const view = () =>
  withPdf(async (row, built) => {
    await currentVisit().keep(media.loadLastMedia(row));
    if (current.platform.platform.toLowerCase() !== 'android') return;
    if (await message.agrees('Would you like to email this report?', { title: 'Email Report?' }))
      await compose(row, built);
  });

const commands: Command[] = [
  { text: 'PDF', icon: 'extraPdf', primary: true, enabled: () => !!state.built, run: view },
  { text: 'Email', icon: 'email', enabled: () => !!state.built, run: email },
  { text: 'Back', icon: 'back', run: () => navigate.goBack() },
];

export const reportForm = {
  state,
  commands,

  async show({ params, visit, isReturn }: PageEvent) {
    const isDiary = params.diary === 'true';
    bb.set('isDiary', isDiary);
    const settings = bb.get('ReportSettings');
    if (!settings) {
      state.problem = 'No report is chosen. Please choose one under "Print".';
      return;
    }
    let built: Built | undefined;
    const opening = (isReturn && leftForEmail) || {};
    leftForEmail = undefined;
    const changed: Report['changed'] = (change) => {
      if (change === 'saved') {
        opening.isSigned = true;
        sendMessages(built);
      }
      if (built) print(built);
    };
    const report = await visit.keep(reportOf(settings, { isDiary, changed, email }));
    // Coming back from the e-mail must not take the signatures off the PDF that was just sent.
    if (!isReturn) await clearSignatureFiles(report);
    built = await visit.keep(build(report));
    openings.set(built, opening);
    Object.assign(state, { built, problem: built.isComplete ? '' : INCOMPLETE });
    sendMessages(built);
    changed();
  },

  beforeHide: ({ params }: PageEvent) =>
    remcost.confirmTask(false, params.isJob === 'true' || params.diary === 'true' ? 'Jobs' : undefined),

  hide() {
    sendMessages(state.built);
    stored = undefined;
    Object.assign(state, { built: undefined, problem: '' });
  },
};
