import { html, nothing } from 'lit';
import { Review, type ReviewOptions } from '#core/review/review';
import type { QuestionHost } from '#core/review/view/host';
import { reactivePart } from '#core/review/view/reactivePart';
import { renderReviewForPdf } from '#core/review/view/reviewForPdf';
import { reviewListTemplate, reviewListTemplateHeader } from '#core/review/view/reviewListTemplate';
import { readObjectByNumber } from '#forms/warehouse/records/objectRecords';
import { type QuestionsRequest, rating } from '#records/reviews/rating';
import { current } from '#session/current';
import { displayDate } from '../build/displayDate';
import { pageElementsOf } from '../build/layout';
import type { Blocks, Report, ReportSection } from '../build/section';

/** In a report about a diary entry, the date and the user are stored with each question. */
function createQuestionsRequest({ job, diary: diaryEntry, isDiary: isAboutEntry }: Report): QuestionsRequest {
  const criteria = { branch: diaryEntry?.ddbranch || job?.rbrch, type: job?.rtype, action: diaryEntry?.ddtype };
  if (!isAboutEntry || !diaryEntry) return criteria;
  return {
    ...criteria,
    branch: diaryEntry.ddbranch,
    date: diaryEntry.dddate,
    dateiso: diaryEntry.dddateiso,
    user: current.user.ccode,
  };
}

/**
 * Feedback about the app belongs to no job, so `rpidnumber` has a key of its own. With the latest key, the user
 * continues their last feedback.
 */
async function readFeedbackKey(reviewType: string): Promise<string> {
  const isFeedback = /tavufeedback/i.test(reviewType);
  if (!isFeedback) return '';
  const answers = await rating.get([{ name: 'ratype', op: 'key', val: reviewType }], {
    fields: ['tableID', 'rpidnumber'],
  });
  const latestAnswer = answers.sort((a, b) => a.tableID - b.tableID).at(-1);
  return latestAnswer?.rpidnumber ?? '';
}

async function createReviewOptions(type: string, report: Report): Promise<ReviewOptions> {
  const { rp: jobNumber, settings, isDiary, diary } = report;
  const reportedObject = await readObjectByNumber(settings.object ?? '');
  return {
    type,
    jobOrDay: jobNumber || (await readFeedbackKey(type)),
    ddid: isDiary ? diary?.ddid : '',
    inid: reportedObject?.ccode,
    request: createQuestionsRequest(report),
  };
}

/**
 * The usual element contains all reviews. If the office's layout has an additional element for one type of review, this
 * element contains the reviews of this type as well.
 */
function placeReviews(
  reviewsWithCallbacks: readonly QuestionHost[],
  questionLists: readonly unknown[],
  { settings }: Report,
): Blocks {
  const reviews = reviewsWithCallbacks.map((host, index) => ({
    type: host.review.options.type,
    questionList: questionLists[index],
  }));
  const renderReview = ({ type, questionList }: (typeof reviews)[number], hasHeader = true) =>
    html`${hasHeader ? reviewListTemplateHeader(type) : nothing}${questionList}`;
  const additionalElements = pageElementsOf(settings).filter((element) => typeof element !== 'string');
  const additionalBlocks = additionalElements.flatMap(({ id, type, hasHeader }) => {
    const reviewsOfType = reviews.filter((review) => review.type === type);
    return reviewsOfType.map((review) => [id, renderReview(review, hasHeader)]);
  });
  return { ...Object.fromEntries(additionalBlocks), reportReviewDiv: reviews.map((review) => renderReview(review)) };
}

export const review: ReportSection<QuestionHost[]> = {
  async load(report) {
    const types = new Set(report.settings.reviews?.split(',').filter(Boolean));
    const allOptions = await Promise.all([...types].map((type) => createReviewOptions(type, report)));
    const reviews = await Promise.all(
      allOptions.filter(({ jobOrDay }) => jobOrDay).map((options) => Review.open(options)),
    );
    const reviewsWithQuestions = reviews.filter(({ rows: questions }) => questions.length);
    const reviewsWithCallbacks = reviewsWithQuestions.map((openReview) => ({
      review: openReview,
      hideTick: true,
      onChange: () => report.onChange(),
      onSubmitFeedback: () => report.email(),
    }));
    return reviewsWithCallbacks.length ? reviewsWithCallbacks : undefined;
  },
  draw(reviewsWithCallbacks, report) {
    const questionLists = reviewsWithCallbacks.map((host) => reactivePart(() => reviewListTemplate(host)));
    return placeReviews(reviewsWithCallbacks, questionLists, report);
  },
  async drawForPdf(reviewsWithCallbacks, report) {
    const formatDate = (value: string, withTime: boolean) => displayDate(report.settings, value, withTime);
    const questionLists = await Promise.all(
      reviewsWithCallbacks.map((host) => renderReviewForPdf(host.review, { job: report.job }, formatDate)),
    );
    return placeReviews(reviewsWithCallbacks, questionLists, report);
  },
  reviews: (reviewsWithCallbacks) => reviewsWithCallbacks.map((host) => host.review),
};
