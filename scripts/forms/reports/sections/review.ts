import { html, nothing } from 'lit';
import { Review, type ReviewOptions } from '#core/review/review';
import type { QuestionHost } from '#core/review/view/host';
import { reactivePart } from '#core/review/view/reactivePart';
import { drawReviewForPdf } from '#core/review/view/reviewForPdf';
import { reviewListTemplate, reviewListTemplateHeader } from '#core/review/view/reviewListTemplate';
import { readObjectByNumber } from '#forms/warehouse/records/objectRecords';
import { type RatingRequest, rating } from '#records/reviews/rating';
import { current } from '#session/current';
import { displayDate } from '../build/displayDate';
import { pageElementsOf } from '../build/layout';
import type { Blocks, Report, ReportSection } from '../build/section';

/**
 * Returns what decides which questions of a review are asked: branch, type of job and type of diary entry. If the
 * report is about a diary entry, its date and the user are stored with the answers.
 */
function createRatingRequest({ job, diary, isDiary }: Report): RatingRequest {
  const criteria = { branch: diary?.ddbranch || job?.rbrch, type: job?.rtype, action: diary?.ddtype };
  if (!isDiary || !diary) return criteria;
  return {
    ...criteria,
    branch: diary.ddbranch,
    date: diary.dddate,
    dateiso: diary.dddateiso,
    user: current.user.ccode,
  };
}

/**
 * Returns the key of the latest feedback about the app, so that the user continues it. Feedback belongs to no job and
 * may have any key. Returns an empty text for all other reviews.
 */
async function readFeedbackKey(reviewType: string): Promise<string> {
  if (!/tavufeedback/i.test(reviewType)) return '';
  const rows = await rating.get([{ name: 'ratype', op: 'key', val: reviewType }], {
    fields: ['tableID', 'rpidnumber'],
  });
  return rows.sort((a, b) => a.tableID - b.tableID).at(-1)?.rpidnumber ?? '';
}

async function createReviewOptions(type: string, report: Report): Promise<ReviewOptions> {
  const { rp, settings, isDiary, diary } = report;
  return {
    type,
    jobOrDay: rp || (await readFeedbackKey(type)),
    ddid: isDiary ? diary?.ddid : '',
    inid: (await readObjectByNumber(settings.object ?? ''))?.ccode,
    request: createRatingRequest(report),
  };
}

/**
 * Returns the drawn reviews by the element of the page in which they are shown. The element for reviews contains all of
 * them. If the office's layout has an element for one type of review, that review is shown there as well.
 */
function assignToBlocks(hosts: readonly QuestionHost[], lists: readonly unknown[], { settings }: Report): Blocks {
  const reviews = hosts.map((host, index) => ({ type: host.review.options.type, list: lists[index] }));
  const draw = ({ type, list }: (typeof reviews)[number], hasHeader = true) =>
    html`${hasHeader ? reviewListTemplateHeader(type) : nothing}${list}`;
  const reviewElements = pageElementsOf(settings).filter((element) => typeof element !== 'string');
  const extraBlocks = reviewElements.flatMap(({ id, type, hasHeader }) =>
    reviews.filter((review) => review.type === type).map((review) => [id, draw(review, hasHeader)]),
  );
  return { ...Object.fromEntries(extraBlocks), reportReviewDiv: reviews.map((review) => draw(review)) };
}

/** The section with reviews, which can be answered right in the preview of the report. */
export const review: ReportSection<QuestionHost[]> = {
  async load(report) {
    const types = new Set(report.settings.reviews?.split(',').filter(Boolean));
    const allOptions = await Promise.all([...types].map((type) => createReviewOptions(type, report)));
    const reviews = await Promise.all(
      allOptions.filter(({ jobOrDay }) => jobOrDay).map((options) => Review.open(options)),
    );
    const hosts = reviews
      .filter(({ rows }) => rows.length)
      .map((openReview) => ({
        review: openReview,
        hideTick: true,
        onChange: () => report.onChange(),
        onSubmitFeedback: () => report.email(),
      }));
    return hosts.length ? hosts : undefined;
  },
  draw(hosts, report) {
    const lists = hosts.map((host) => reactivePart(() => reviewListTemplate(host)));
    return assignToBlocks(hosts, lists, report);
  },
  async drawForPdf(hosts, report) {
    const formatDate = (value: string, withTime: boolean) => displayDate(report.settings, value, withTime);
    const lists = await Promise.all(hosts.map((host) => drawReviewForPdf(host.review, formatDate)));
    return assignToBlocks(hosts, lists, report);
  },
  reviews: (hosts) => hosts.map((host) => host.review),
};
