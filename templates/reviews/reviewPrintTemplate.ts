import { html } from 'lit';
import type { Review } from '#core/review/review';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import type { DiaryRow, RemovalRow } from '#session/rows';
import { reportJobTemplate } from '#templates/reports/reportJobTemplate';

interface PrintedReview {
  title: string;
  review: Review;
  questions: unknown;
  removal: RemovalRow;
  diary: DiaryRow;
}

const jobBlock = ({ removal, diary }: PrintedReview) =>
  reportJobTemplate(removal, { settings: {}, diary: diary.ddid ? diary : undefined });

/** A review as a PDF: its job or its key, the questions with their answers, and the user who has made the PDF. */
export const reviewPrintTemplate = (printed: PrintedReview) => html`
  <div id="reviewListContainer">
    <h1 id="reviewListPrintTitle" class="reportTitle">${translate(printed.title)}</h1>
    ${
      printed.review.isJob
        ? html`<div id="reviewListPrintJobDiv" class="reportPaper">${jobBlock(printed)}</div>`
        : html`<p id="reviewListPrintHeader" class="reportHeader">${translate('Reference:')}&nbsp;${printed.review.options.jobOrDay}</p>`
    }
    <div id="reviewList">${printed.questions}</div>
    <p id="reviewListPrintFooter">
      ${translate('Created By:')}&nbsp;${current.user.cdesc}<br>
      ${translate('Date and Time:')}&nbsp;<time>${dates.display(new Date())} ${dates.displayUserTime()}</time>
    </p>
  </div>`;
