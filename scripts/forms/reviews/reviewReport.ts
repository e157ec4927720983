import { mail } from '#core/mail/mail';
import { media } from '#core/media/media';
import { printCopy } from '#core/pdf/engine/layout/printCopy';
import { type Author, authorNow, exportToPdf, hasGone } from '#core/pdf/exportToPdf';
import { markOf } from '#core/pdf/markOf';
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
import { filedAs, replacedBy } from '#records/files/paperMarks';
import { getSetting } from '#session/codes';
import { blankDiary, current } from '#session/current';
import { translate } from '#session/language/translation';
import type { DiaryRow, RemovalRow } from '#session/rows';
import { reviewPrintTemplate } from '#templates/reviews/reviewPrintTemplate';
import { dashed } from '#values/text/strings';
import { copyOf } from '#values/time/dayKey';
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

/** Tells apart the reports that share a name: those of a job's items, and of a day's copies. */
const ownerOf = ({ of: { riid = '', key } }: Review): string => `${copyOf(key)}/${riid}/`;

/** What is not printed yet can't be found. */
const inTurn = turns();

interface ToPrint {
  author: Author;
  removal: RemovalRow;
  diary: DiaryRow;
  /** As they stand on paper. */
  questions: unknown;
  isSigned: boolean;
}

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

  async emailReviewReport(isFeedback = false): Promise<void> {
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
      feedback: isFeedback ? report.tableID : undefined,
    });
    await mail.init(wrapper).then(mail.tell);
  }

  /** The paper that says what is stored now. */
  #current() {
    const find = async () => {
      await this.#review.reload();
      return (await file.getByTid(await this.printAll()))[0];
    };
    return currentVisit().keep(spinner.during(find));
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

  /**
   * Files it as it stands now for this job and entry, however long other papers take, and tells nobody of a failure. Its user's
   * session doesn't end before.
   */
  async printOf(removal: RemovalRow, entry: DiaryRow): Promise<number | undefined> {
    const review = this.#review;
    duePapers.add(review, this.#title);
    const now = { author: authorNow(), removal, diary: entry, isSigned: review.isSigned };
    const questions = reviewOnPaper(review);
    // A failure shows at its turn.
    questions.catch(() => undefined);
    const print = async () => this.#print({ ...now, questions: await questions });
    const printing = inTurn(print).catch((error) => void file.err(error));
    sync.holdFiles(printing);
    const id = await printing;
    if (id) duePapers.delete(review);
    return id;
  }

  async #print({ author, isSigned, ...printed }: ToPrint): Promise<number | undefined> {
    const review = this.#review;
    const content = await printCopy(reviewPrintTemplate({ title: this.#title, review, ...printed }));
    // Who prints it, and from which menu, makes it no other paper.
    const says = ownerOf(review) + (await markOf(content.querySelector('#reviewList')!));
    const mark = isSigned ? `${says} signed` : says;
    const all = await file.getDetails({ table: 'Reports', rp: review.fileKey, desc: reportName(review) });
    const earlier = all.filter(({ fimark }) => fimark.startsWith(ownerOf(review)));
    const same = filedAs(earlier, mark);
    if (same) return same.tableID;
    if (hasGone(author)) throw new Error('The author of the review has signed out');
    const saved = await exportToPdf({
      author,
      content,
      styles: [reviewCss()],
      desc: reportName(review),
      details: review.of.type,
      rp: review.fileKey,
      ddid: review.of.ddid ?? '',
      existingID: review.isJob ? replacedBy(earlier, mark)?.tableID : undefined,
      inID: review.vehicleCode(),
      mark,
    });
    return saved?.[0].tableID;
  }
}
