import { mail } from '#core/mail/mail';
import { media } from '#core/media/media';
import { createPrintCopy } from '#core/pdf/engine/layout/printCopy';
import { type Author, currentAuthor, exportToPdf, hasSignedOut } from '#core/pdf/exportToPdf';
import { hashDocument } from '#core/pdf/hashDocument';
import type { Review } from '#core/review/review';
import { drawReviewForPdf } from '#core/review/view/reviewForPdf';
import { reviewTitleOf } from '#core/review/view/reviewListTemplate';
import { sync } from '#core/sync/sync';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { currentVisit } from '#core/view/pages/visit';
import { latestJobNumber } from '#database/reading/jobNumbers';
import { diary } from '#records/diary/diary';
import { findReplacedDocument, findSameDocument } from '#records/files/documentFingerprints';
import { file } from '#records/files/file';
import { getSetting } from '#session/codes';
import { blankDiary, current } from '#session/current';
import { translate } from '#session/language/translation';
import type { DiaryRow, RemovalRow } from '#session/rows';
import { reviewPrintTemplate } from '#templates/reviews/reviewPrintTemplate';
import { createQueue } from '#values/queue';
import { joinWithDashes } from '#values/text/strings';
import { copyNumberOf } from '#values/time/dayKey';
import { canHaveCopies } from './openReview';
import { unfinishedDocuments } from './unfinishedDocuments';

export const reviewCss = (): string => getSetting('ReviewCss').record.ccomments;

const vehicleOf = (review: Review) => canHaveCopies(review.options.type) && review.vehicleCode();

const titleOfReport = (review: Review): string =>
  [reviewTitleOf(review.options.type), 'Review', vehicleOf(review)].filter(Boolean).join(' ');

/** As it is filed: each visit has a report of its own. */
function reportName(review: Review): string {
  const { ddid } = review.options;
  const title = titleOfReport(review);
  return ddid && !vehicleOf(review) ? `${title}-${ddid}` : title;
}

/** Tells apart the reports that share a name: those of a job's items, and of a day's copies. */
const ownerOf = ({ options: { riid = '', key } }: Review): string => `${copyNumberOf(key)}/${riid}/`;

/** What is not printed yet can't be found. */
const inTurn = createQueue();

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

  printed = (): Promise<unknown> => spinner.showDuring(async () => this.#printing);

  async loadReviewReport(): Promise<void> {
    const report = await this.#current();
    if (report) await media.openMedia([report]);
  }

  async emailReviewReport(isFeedback = false): Promise<void> {
    const report = await this.#current();
    if (!report) return;
    const { isJob, options } = this.#review;
    const job = isJob ? latestJobNumber(options.key) : '';
    // The office's key of the visit says nothing to the customer.
    const title = translate(titleOfReport(this.#review));
    const wrapper = mail.wrapper({
      number: job,
      type: 'Email',
      action: 'New',
      to: isJob ? current.removal.remail : '',
      subject: joinWithDashes(job, title),
      message: translate('%1 Attached', title),
      ...mail.attachmentFields([report]),
      feedback: isFeedback ? report.tableID : undefined,
    });
    await mail.init(wrapper).then(mail.showError);
  }

  /** The paper that says what is stored now. */
  #current() {
    const find = async () => {
      await this.#review.reload();
      return (await file.getByTid(await this.printAll()))[0];
    };
    return currentVisit().throwIfEnded(spinner.showDuring(find));
  }

  async #printNow(): Promise<number | undefined> {
    const { removal, diary: entry } = current;
    const { isOfOtherDiaryEntry, options } = this.#review;
    const id = await this.storePdfFor(
      removal,
      isOfOtherDiaryEntry ? ((await diary.getByMid(options.ddid))[0] ?? blankDiary()) : entry,
    );
    if (!id)
      void message.alert('The PDF of these answers could not be made. The answers are stored.', { title: 'No PDF' });
    return id;
  }

  /**
   * Files it as it stands now for this job and entry, however long other papers take, and tells nobody of a failure. Its user's
   * session doesn't end before.
   */
  async storePdfFor(removal: RemovalRow, entry: DiaryRow): Promise<number | undefined> {
    const review = this.#review;
    unfinishedDocuments.add(review, this.#title);
    const now = { author: currentAuthor(), removal, diary: entry, isSigned: review.isSigned };
    const questions = drawReviewForPdf(review);
    // A failure shows at its turn.
    questions.catch(() => undefined);
    const print = async () => this.#print({ ...now, questions: await questions });
    const printing = inTurn(print).catch((error) => void file.err(error));
    sync.holdFiles(printing);
    const id = await printing;
    if (id) unfinishedDocuments.delete(review);
    return id;
  }

  async #print({ author, isSigned, ...printed }: ToPrint): Promise<number | undefined> {
    const review = this.#review;
    const content = await createPrintCopy(reviewPrintTemplate({ title: this.#title, review, ...printed }));
    // Who prints it, and from which menu, makes it no other paper.
    const says = ownerOf(review) + (await hashDocument(content.querySelector('#reviewList')!));
    const mark = isSigned ? `${says} signed` : says;
    const all = await file.getDetails({ table: 'Reports', rp: review.fileKey, desc: reportName(review) });
    const earlier = all.filter(({ fimark }) => fimark.startsWith(ownerOf(review)));
    const same = findSameDocument(earlier, mark);
    if (same) return same.tableID;
    if (hasSignedOut(author)) throw new Error('The author of the review has signed out');
    const saved = await exportToPdf({
      author,
      content,
      styles: [reviewCss()],
      desc: reportName(review),
      details: review.options.type,
      rp: review.fileKey,
      ddid: review.options.ddid ?? '',
      existingID: review.isJob ? findReplacedDocument(earlier, mark)?.tableID : undefined,
      inID: review.vehicleCode(),
      mark,
    });
    return saved?.[0].tableID;
  }
}
