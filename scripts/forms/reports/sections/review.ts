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
import { layoutOf } from '../build/layout';
import type { Blocks, Report, Section } from '../build/section';

/** Which questions suit the job and its diary entry, and what new rows carry. */
function requestOf({ job, diary, isDiary }: Report): RatingRequest {
  const suiting = { branch: diary?.ddbranch || job?.rbrch, type: job?.rtype, action: diary?.ddtype };
  if (!isDiary || !diary) return suiting;
  return { ...suiting, branch: diary.ddbranch, date: diary.dddate, dateiso: diary.dddateiso, user: current.user.ccode };
}

/** The feedback about the app belongs to no job: without a key, it is the one that was begun last. */
async function feedbackKey(type: string): Promise<string> {
  if (!/tavufeedback/i.test(type)) return '';
  const rows = await rating.get([{ name: 'ratype', op: 'key', val: type }], { fields: ['tableID', 'rpidnumber'] });
  return rows.sort((a, b) => a.tableID - b.tableID).at(-1)?.rpidnumber ?? '';
}

async function optionsOf(type: string, report: Report): Promise<ReviewOptions> {
  const { rp, settings, isDiary, diary } = report;
  return {
    type,
    key: rp || (await feedbackKey(type)),
    ddid: isDiary ? diary?.ddid : '',
    inid: (await readObjectByNumber(settings.object ?? ''))?.ccode,
    request: requestOf(report),
  };
}

/** All reviews stand in the review block, and each also where the office's layout has a place for its type. */
function placed(hosts: readonly QuestionHost[], lists: readonly unknown[], { settings }: Report): Blocks {
  const shown = hosts.map(({ review }, place) => ({ type: review.options.type, list: lists[place] }));
  const draw = ({ type, list }: (typeof shown)[number], hasHeader = true) =>
    html`${hasHeader ? reviewListTemplateHeader(type) : nothing}${list}`;
  const ownPlaces = layoutOf(settings).filter((place) => typeof place !== 'string');
  const extras = ownPlaces.flatMap(({ id, type, hasHeader }) =>
    shown.filter((one) => one.type === type).map((one) => [id, draw(one, hasHeader)]),
  );
  return { ...Object.fromEntries(extras), reportReviewDiv: shown.map((one) => draw(one)) };
}

/** Questionnaires, to be answered right in the preview. */
export const review: Section<QuestionHost[]> = {
  async load(report) {
    const types = new Set(report.settings.reviews?.split(',').filter(Boolean));
    const asked = await Promise.all([...types].map((type) => optionsOf(type, report)));
    const reviews = await Promise.all(asked.filter(({ key }) => key).map((options) => Review.open(options)));
    const hosts = reviews
      .filter(({ rows }) => rows.length)
      .map((review) => ({
        review,
        hideTick: true,
        onChange: () => report.onChange(),
        onSubmitFeedback: () => report.email(),
      }));
    return hosts.length ? hosts : undefined;
  },
  draw: (hosts, report) =>
    placed(
      hosts,
      hosts.map((host) => reactivePart(() => reviewListTemplate(host))),
      report,
    ),
  async drawForPdf(hosts, report) {
    const dateOf = (value: string, withTime: boolean) => displayDate(report.settings, value, withTime);
    return placed(hosts, await Promise.all(hosts.map(({ review }) => drawReviewForPdf(review, dateOf))), report);
  },
  reviews: (hosts) => hosts.map((host) => host.review),
};
