import { mail } from '#core/mail/mail';
import { media } from '#core/media/media';
import { printCopy } from '#core/pdf/engine/layout/printCopy';
import { authorNow, exportToPdf, hasGone } from '#core/pdf/exportToPdf';
import { markOf } from '#core/pdf/markOf';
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
import { file } from '#records/files/file';
import { getSetting } from '#session/codes';
import { blankDiary, current } from '#session/current';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import type { DiaryRow, RemovalRow } from '#session/rows';
import { reviewPrintTemplate } from '#templates/reviews/reviewPrintTemplate';
import { dashed } from '#values/text/strings';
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

const SIGNED = 'signed ';

const hasSignature = ({ questions }: Review): boolean =>
  questions.value.some(({ kind, row }) => kind === 'signature' && row.value.raanswer);

/** The PDF of a review. */
export class ReviewReport {
  readonly #review: Review;
  readonly #title: string;
  #printing?: Promise<number | undefined>;

  constructor(review: Review, title: string) {
    this.#review = review;
    this.#title = title;
  }

  /** Files it, once in a visit unless that fails. Answers the file's row id. */
  printAll(): Promise<number | undefined> {
    this.#printing ??= this.#printNow();
    return this.#printing;
  }

  printed = (): Promise<unknown> => spinner.during(async () => this.#printing);

  async loadReviewReport(): Promise<void> {
    const report = await this.#todays();
    if (report) await media.openMedia([report]);
  }

  async emailReviewReport(afterSent?: (reportId: number) => unknown): Promise<void> {
    const report = await this.#todays();
    if (!report) return;
    const { isJob, of } = this.#review;
    const job = isJob ? presentNumber(of.key) : '';
    // The office's key of the visit says nothing to the customer.
    const title = titleOfReport(this.#review);
    const wrapper = mail.wrapper({
      number: job,
      type: 'Email',
      action: 'New',
      to: isJob ? current.removal.remail : '',
      subject: dashed(job, title),
      message: translate('%1 Attached', translate(title)),
      attachments: mail.attachmentName(report),
      attachids: [report.tableID],
      afterSent: afterSent && (() => afterSent(report.tableID)),
    });
    await mail.init(wrapper).then(mail.tell);
  }

  /** The answers can still be changed here, so the PDF is made anew. */
  async submitFeedback(): Promise<void> {
    this.#printing = undefined;
    if (await spinner.during(() => this.printAll())) await this.emailReviewReport(deleteFeedback);
    this.#printing = undefined;
  }

  /** The newest that has this reference; without one, the newest of the review. */
  async #filed(reference?: string, since?: string): Promise<number | undefined> {
    const review = this.#review;
    const own = referenceOf(review);
    const filter = { table: 'Reports', rp: review.fileKey, desc: reportName(review), start: since };
    const reports = await file.getDetails(filter);
    const isAsked = ({ firef }: { firef: string }) =>
      reference === undefined ? firef === own || firef.startsWith(own + SIGNED) : firef === reference;
    return reports.findLast(isAsked)?.tableID;
  }

  async #todays() {
    const find = async () => {
      const since = this.#review.isOfOtherVisit ? undefined : dates.toIso();
      const id = (!this.#printing && (await this.#filed(undefined, since))) || (await this.printAll());
      return (await file.getByTid(id))[0];
    };
    return currentVisit().keep(spinner.during(find));
  }

  async #printNow(): Promise<number | undefined> {
    const { removal, diary } = current;
    const id = await this.printOf(removal, this.#review.isOfOtherVisit ? blankDiary() : diary);
    if (id) return id;
    this.#printing = undefined;
    void message.alert('The PDF of these answers could not be made. The answers are stored.', { title: 'No PDF' });
    return undefined;
  }

  /** Files it for this job and entry, and tells nobody of a failure. Its user's session doesn't end before. */
  async printOf(removal: RemovalRow, diary: DiaryRow): Promise<number | undefined> {
    duePapers.add(this.#review, this.#title);
    const printing = this.#print(removal, diary);
    sync.holdFiles(printing);
    const id = await printing;
    if (id) duePapers.delete(this.#review);
    return id;
  }

  async #print(removal: RemovalRow, diary: DiaryRow): Promise<number | undefined> {
    const review = this.#review;
    const author = authorNow();
    try {
      const questions = await reviewOnPaper(review);
      const content = await printCopy(reviewPrintTemplate({ title: this.#title, review, questions, removal, diary }));
      const own = referenceOf(review);
      // What a customer has signed is never written again: other answers make a paper of their own.
      const reference = hasSignature(review) ? own + SIGNED + (await markOf(content)) : own;
      const same = reference !== own && (await this.#filed(reference));
      if (same) return same;
      // What was filed on an earlier day tells of that day's work, and the office may have read it.
      const existingID = review.isJob ? await this.#filed(own, dates.toIso()) : undefined;
      if (hasGone(author)) throw new Error('The author of the review has signed out');
      const saved = await exportToPdf({
        author,
        content,
        styles: [reviewCss()],
        desc: reportName(review),
        details: review.of.type,
        rp: review.fileKey,
        ddid: review.of.ddid ?? '',
        existingID,
        inID: review.vehicleCode(),
        reference,
      });
      return saved?.[0].tableID;
    } catch (error) {
      file.err(error);
      return undefined;
    }
  }
}
