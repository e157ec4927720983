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
import { unfinishedReviewPdfs } from './unfinishedDocuments';

/** The office's own style sheet for reviews. */
export const reviewCss = (): string => getSetting('ReviewCss').record.ccomments;

/** The code of the vehicle that a review is about, if its type can be filled in for several vehicles. */
const vehicleOf = (review: Review) => canHaveCopies(review.options.type) && review.vehicleCode();

const createReportTitle = (review: Review): string =>
  [reviewTitleOf(review.options.type), 'Review', vehicleOf(review)].filter(Boolean).join(' ');

/**
 * The name under which the PDF is stored. It contains the diary entry, because each entry of a job has a PDF of its
 * own.
 */
function createFileName(review: Review): string {
  const { ddid } = review.options;
  const title = createReportTitle(review);
  return ddid && !vehicleOf(review) ? `${title}-${ddid}` : title;
}

/**
 * The beginning of a PDF's fingerprint: the number of the copy and the item. It distinguishes PDFs with the same name,
 * if a review is filled in for several items of a job, or several times a day.
 */
const fingerprintPrefix = ({ options: { riid = '', jobOrDay } }: Review): string =>
  `${copyNumberOf(jobOrDay)}/${riid}/`;

/** Makes one PDF after the other, because a PDF can only replace the one before when that is stored. */
const enqueue = createQueue();

interface PdfContent {
  author: Author;
  removal: RemovalRow;
  diary: DiaryRow;
  /** The questions and answers, already drawn. */
  questions: unknown;
  isSigned: boolean;
}

/** Makes the PDF of a review, stores, opens and sends it. */
export class ReviewReport {
  readonly #review: Review;
  readonly #title: string;
  #latestPdf?: Promise<unknown>;

  constructor(review: Review, title: string) {
    this.#review = review;
    // Remove the number of the task in the crew's day, as in "3. Handover", because it means nothing to the customer.
    this.#title = title.replace(/^\d+\. /, '');
  }

  /**
   * Stores the review as a PDF with its current answers. If the same PDF exists already, no second one is made. Returns
   * the row id of the file, or undefined if there is no PDF.
   */
  printAll(): Promise<number | undefined> {
    const pdf = this.#storeCurrentPdf();
    this.#latestPdf = pdf;
    return pdf;
  }

  /** Waits until the latest PDF is stored. */
  waitForPdf = (): Promise<unknown> => spinner.showDuring(async () => this.#latestPdf);

  async loadReviewReport(): Promise<void> {
    const report = await this.#readCurrentPdf();
    if (report) await media.openMedia([report]);
  }

  /**
   * Opens an e-mail with the PDF. Feedback about the app (`isFeedback`) is deleted from the device after it was sent.
   */
  async emailReviewReport(isFeedback = false): Promise<void> {
    const report = await this.#readCurrentPdf();
    if (!report) return;
    const { isJob, options } = this.#review;
    const jobNumber = isJob ? latestJobNumber(options.jobOrDay) : '';
    // Unlike the file name, this title doesn't contain the id of the diary entry, because it means nothing to the
    // customer.
    const title = translate(createReportTitle(this.#review));
    const wrapper = mail.wrapper({
      number: jobNumber,
      type: 'Email',
      action: 'New',
      to: isJob ? current.removal.remail : '',
      subject: joinWithDashes(jobNumber, title),
      message: translate('%1 Attached', title),
      ...mail.attachmentFields([report]),
      feedback: isFeedback ? report.tableID : undefined,
    });
    await mail.init(wrapper).then(mail.showError);
  }

  /** Returns the file with the PDF of the answers that are stored now. */
  #readCurrentPdf() {
    const readFile = async () => {
      await this.#review.reload();
      return (await file.getByTid(await this.printAll()))[0];
    };
    return currentVisit().throwIfEnded(spinner.showDuring(readFile));
  }

  /** Makes the PDF for the current job and the diary entry of the review. Tells the user if that fails. */
  async #storeCurrentPdf(): Promise<number | undefined> {
    const { removal, diary: currentEntry } = current;
    const { isOfOtherDiaryEntry, options } = this.#review;
    const entry = isOfOtherDiaryEntry ? ((await diary.getByMid(options.ddid))[0] ?? blankDiary()) : currentEntry;
    const id = await this.storePdfFor(removal, entry);
    if (!id)
      void message.alert('The PDF of these answers could not be made. The answers are stored.', { title: 'No PDF' });
    return id;
  }

  /**
   * Stores the review as a PDF for this job and diary entry. The PDF shows the answers at the time of this call, even
   * if it has to wait for other PDFs. Until it is stored, signing out and the sync of files wait for it. Should the app
   * end before, the next start makes the PDF (`finishDocuments`). Returns undefined if it fails.
   */
  async storePdfFor(removal: RemovalRow, entry: DiaryRow): Promise<number | undefined> {
    const review = this.#review;
    unfinishedReviewPdfs.add(review, this.#title);
    const content = { author: currentAuthor(), removal, diary: entry, isSigned: review.isSigned };
    const drawnQuestions = drawReviewForPdf(review);
    // An error is handled when the queue comes to this PDF. Without this line, it would count as unhandled until then.
    drawnQuestions.catch(() => undefined);
    const storedPdf = enqueue(async () => this.#createPdf({ ...content, questions: await drawnQuestions })).catch(
      (error) => void file.err(error),
    );
    sync.holdBackFiles(storedPdf);
    const id = await storedPdf;
    if (id) unfinishedReviewPdfs.delete(review);
    return id;
  }

  /** Returns the row id of the PDF. A new PDF is only made if there isn't one with the same answers and signatures. */
  async #createPdf({ author, isSigned, ...printed }: PdfContent): Promise<number | undefined> {
    const review = this.#review;
    const content = await createPrintCopy(reviewPrintTemplate({ title: this.#title, review, ...printed }));
    // The fingerprint only covers the questions. Title and user may differ, and it is still the same document.
    const answersHash = await hashDocument(content.querySelector('#reviewList')!);
    const fingerprint = fingerprintPrefix(review) + answersHash + (isSigned ? ' signed' : '');
    const pdfsWithSameName = await file.getDetails({
      table: 'Reports',
      rp: review.fileKey,
      desc: createFileName(review),
    });
    const earlierPdfs = pdfsWithSameName.filter(({ fimark }) => fimark.startsWith(fingerprintPrefix(review)));
    const samePdf = findSameDocument(earlierPdfs, fingerprint);
    if (samePdf) return samePdf.tableID;
    if (hasSignedOut(author)) throw new Error('The author of the review has signed out');
    const saved = await exportToPdf({
      author,
      content,
      styles: [reviewCss()],
      desc: createFileName(review),
      details: review.options.type,
      rp: review.fileKey,
      ddid: review.options.ddid ?? '',
      existingID: review.isJob ? findReplacedDocument(earlierPdfs, fingerprint)?.tableID : undefined,
      inID: review.vehicleCode(),
      mark: fingerprint,
    });
    return saved?.[0].tableID;
  }
}
