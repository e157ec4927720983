/*
 * Builds the page for printing a review: a title, a block about the job or a short reference, the
 * questions, and a footer with user and time. The questions come in already drawn, and
 * `review.isJob` decides between job and reference.
 */
import { html } from 'lit';
import type { Review } from '#core/review/review';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import type { DiaryEntryRow, JobRow } from '#session/rows';
import { reportJobTemplate } from '#templates/reports/reportJobTemplate';

interface PrintedReview {
  title: string;
  review: Review;
  questions: unknown;
  /**
   * This and `diary` are read only for the review of a job.
   */
  removal: JobRow;
  diary: DiaryEntryRow;
}

/**
 * A diary entry without a `ddid` counts as none, so the report gets undefined instead of a blank
 * record.
 */
const jobBlock = ({ removal, diary }: PrintedReview) =>
  reportJobTemplate(removal, { settings: {}, diary: diary.ddid ? diary : undefined });

export function reviewPrintTemplate(printedReview: PrintedReview) {
  const { title, questions, review } = printedReview;
  // User and date are taken when the page is drawn, not from the review.
  const { cdesc: userName } = current.user;
  const jobOrReference = review.isJob
    ? html`<div id="reviewListPrintJobDiv" class="reportPaper">${jobBlock(printedReview)}</div>`
    : html`<p id="reviewListPrintHeader" class="reportHeader">${translate('Reference:')}&nbsp;${review.options.jobOrDay}</p>`;
  return html`
    <div id="reviewListContainer">
      <h1 id="reviewListPrintTitle" class="reportTitle">${translate(title)}</h1>
      ${jobOrReference}
      <div id="reviewList">${questions}</div>
      <p id="reviewListPrintFooter">
        ${translate('Created By:')}&nbsp;${userName}<br>
        ${translate('Date and Time:')}&nbsp;<time>${dates.display(new Date())} ${dates.displayUserTime()}</time>
      </p>
    </div>`;
}
