import { mail } from '#core/mail/mail';
import { media } from '#core/media/media';
import { printCopy } from '#core/pdf/engine/layout/printCopy';
import { type Author, authorNow, exportToPdf, hasGone } from '#core/pdf/exportToPdf';
import { markOf } from '#core/pdf/markOf';
import { signedOrNew } from '#core/pdf/signedOrNew';
import { copyOf } from '#core/review/dayKey';
import { deleteFeedback } from '#core/review/feedback';
import type { Review } from '#core/review/review';
import { reviewOnPaper } from '#core/review/view/paper';
import { titleOf } from '#core/review/view/reviewListTemplate';
import { sync } from '#core/sync/sync';
import { message } from '#core/view/layers/message';
import { spinner } from '#core/view/layers/spinner';
import { currentVisit } from '#core/view/pages/visit';
import { presentNumber } from '#database/reading/jobNumbers';
import { diary } from '#records/diary/diary';
import { file } from '#records/files/file';
import { getSetting } from '#session/codes';
import { blankDiary, current } from '#session/current';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import type { DiaryRow, RemovalRow } from '#session/rows';
import { subjectOf } from '#templates/reports/reportJobTemplate';
import { reviewPrintTemplate } from '#templates/reviews/reviewPrintTemplate';
import { dashed } from '#values/text/strings';
import { turns } from '#values/turns';
import { duePapers } from './duePapers';
import { allowsCopies } from './opening';

export const reviewCss = (): string => getSetting('ReviewCss').record.ccomments;

const vehicleOf = (review: Review) => allowsCopies(review.of.type) && review.vehicleCode();

const titleOfReport = (review: Review): string =>
  [titleOf(review.of.type), 'Review', vehicleOf(review)].filter(Boolean).join(' ');

/** As it is filed: each visit has a report of its own. */
function reportName(review: Review): string {
  const { ddid } = review.of;
  const title = titleOfReport(review);
  return ddid && !vehicleOf(review) ? `${title}-${ddid}` : title;
}

/** Tells apart the reports that share a name: those of a job's items and of its visits, and those of a day's copies. */
const referenceOf = ({ of: { riid, key }, visit }: Review): string =>
  copyOf(key) ? key : [riid && `riid${riid}`, visit && `visit${visit}`].filter(Boolean).join(' ');

/** Before the mark of what a filed paper says. */
const [SIGNED, UNSIGNED] = ['signed ', 'unsigned '] as const;

const hasSignature = ({ questions }: Review): boolean =>
  questions.value.some(({ kind, row }) => kind === 'signature' && row.value.raanswer);

/** What is not printed yet can't be found. */
const inTurn = turns();

/** The PDF of a review. */
export class ReviewReport {
  readonly #review: Review;
  readonly #title: string;
  #printing?: Promise<unknown>;

  constructor(review: Review, title: string) {
    this.#review = review;
    // The place of a task in the crew's day says nothing to the customer.
    this.#title = title.replace(/^\d+\. /, '');
  }

  /** Files it as it stands now, which makes no second paper that says the same. Answers the file's row id. */
  printAll(): Promise<number | undefined> {
    const printing = this.#printNow();
    this.#printing = printing;
    return printing;
  }

  printed = (): Promise<unknown> => spinner.during(async () => this.#printing);

  async loadReviewReport(): Promise<void> {
    const report = await this.#current();
    if (report) await media.openMedia([report]);
  }

  async emailReviewReport(afterSent?: (reportId: number) => unknown): Promise<void> {
    const report = await this.#current();
    if (!report) return;
    const { isJob, of } = this.#review;
    const job = isJob ? presentNumber(of.key) : '';
    // The office's key of the visit says nothing to the customer.
    const title = translate(titleOfReport(this.#review));
    const wrapper = mail.wrapper({
      number: job,
      type: 'Email',
      action: 'New',
      to: isJob ? current.removal.remail : '',
      subject: dashed(job, title),
      message: translate('%1 Attached', title),
      ...mail.enclosed([report]),
      afterSent: afterSent && (() => afterSent(report.tableID)),
    });
    await mail.init(wrapper).then(mail.tell);
  }

  submitFeedback = (): Promise<void> => this.emailReviewReport(deleteFeedback);

  /** The papers of this review, the oldest first. */
  async #filed(kind: typeof SIGNED | typeof UNSIGNED, since?: string) {
    const review = this.#review;
    const filter = { table: 'Reports', rp: review.fileKey, desc: reportName(review), start: since };
    return (await file.getDetails(filter)).filter(({ firef }) => firef.startsWith(referenceOf(review) + kind));
  }

  /** The paper that says what is stored now; what was signed for other answers only if its user asks for that. */
  async #current() {
    const [visit, review] = [currentVisit(), this.#review];
    await visit.keep(spinner.during(review.reload));
    const signed = hasSignature(review) ? undefined : (await visit.keep(this.#filed(SIGNED))).at(-1);
    const wanted = signed && (await visit.keep(signedOrNew()));
    if (signed && !wanted) return undefined;
    const find = async () => (await file.getByTid(wanted === 'signed' ? signed?.tableID : await this.printAll()))[0];
    return visit.keep(spinner.during(find));
  }

  async #printNow(): Promise<number | undefined> {
    const { removal, diary: entry } = current;
    const { isOfOtherVisit, of } = this.#review;
    const id = await this.printOf(
      removal,
      isOfOtherVisit ? ((await diary.getByMid(of.ddid))[0] ?? blankDiary()) : entry,
    );
    if (!id)
      void message.alert('The PDF of these answers could not be made. The answers are stored.', { title: 'No PDF' });
    return id;
  }

  /** Files it for this job and entry, and tells nobody of a failure. Its user's session doesn't end before. */
  async printOf(removal: RemovalRow, entry: DiaryRow): Promise<number | undefined> {
    duePapers.add(this.#review, this.#title);
    const author = authorNow();
    const printing = inTurn(() => this.#print(removal, entry, author)).catch((error) => void file.err(error));
    sync.holdFiles(printing);
    const id = await printing;
    if (id) duePapers.delete(this.#review);
    return id;
  }

  async #print(removal: RemovalRow, entry: DiaryRow, author: Author): Promise<number | undefined> {
    const review = this.#review;
    const questions = await reviewOnPaper(review);
    const content = await printCopy(
      reviewPrintTemplate({ title: this.#title, review, questions, removal, diary: entry }),
    );
    const kind = hasSignature(review) ? SIGNED : UNSIGNED;
    // Who has signed has signed the answers. Who prints it, and from which menu, makes it no other paper.
    const parts = content.querySelectorAll(kind === SIGNED ? '#reviewList' : '#reviewListPrintJobDiv, #reviewList');
    const reference = referenceOf(review) + kind + (await Promise.all([...parts].map(markOf))).join('');
    // What was filed on an earlier day tells of that day's work, and the office may have read it.
    const todays = await this.#filed(UNSIGNED, dates.workDay());
    const filed = kind === UNSIGNED && !review.isOfOtherVisit ? todays : await this.#filed(kind);
    const same = filed.findLast(({ firef }) => firef === reference);
    if (same) return same.tableID;
    if (hasGone(author)) throw new Error('The author of the review has signed out');
    const saved = await exportToPdf({
      author,
      content,
      subject: subjectOf(this.#title, review.isJob ? removal : undefined),
      styles: [reviewCss()],
      desc: reportName(review),
      details: review.of.type,
      rp: review.fileKey,
      ddid: review.of.ddid ?? '',
      existingID: review.isJob ? todays.findLast(({ fimark }) => !fimark)?.tableID : undefined,
      inID: review.vehicleCode(),
      reference,
    });
    return saved?.[0].tableID;
  }
}
