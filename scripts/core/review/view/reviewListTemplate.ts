import '#styles/shared/questions.css';
import { html } from 'lit';
import { guard } from 'lit/directives/guard.js';
import { repeat } from 'lit/directives/repeat.js';
import { photoStrip } from '#core/media/photoViews';
import { button } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { getBuffer } from '#session/codes';
import { translate } from '#session/language/translation';
import { isTextOnly, type Question } from '../question';
import { isUnanswered } from '../unanswered';
import { loadCamera, photoOwnerOf } from './answering';
import { commentBox } from './controls';
import type { DisplayedQuestion, QuestionHost } from './host';
import { answerKindOf, answerText } from './kinds';
import { reactivePart } from './reactivePart';
import { questionHelp, questionLines, shouldShowComment } from './wording';

function answer(asked: DisplayedQuestion, readOnly: boolean) {
  const { control, readOnlyView } = answerKindOf(asked);
  if (!readOnly)
    return html`<div class="reviewTemplateEditEdit">${control?.(asked)}${shouldShowComment(asked) ? commentBox(asked) : ''}</div>`;
  const { racomments } = asked.row.value;
  return html`
    ${readOnlyView?.(asked) ?? html`<p class="questionText questionAnswer">${answerText(asked) || translate('No Answer')}</p>`}
    ${shouldShowComment(asked) && racomments ? html`<p class="questionText">${racomments}</p>` : ''}`;
}

function card(asked: DisplayedQuestion) {
  const { host, code, kind, row } = asked;
  if (kind === 'heading')
    return html`<div class="questionHeading"><h2>${questionLines(asked)}</h2>${questionHelp(asked)}</div>`;
  const readOnly = host.readOnly?.() ?? false;
  const isDone = !isTextOnly(asked) && !isUnanswered(row.value);
  const hasCamera = code.ciscomment === 'Y' && !readOnly;
  return html`
    <div class="card question" role="group" aria-label=${translate(row.value.radesc)}>
      <div class="questionTop" ?hidden=${kind === 'comments' && !hasCamera}>
        <h3>${kind === 'comments' ? questionHelp(asked) : questionLines(asked)}</h3>
        <span class="questionDone ${isDone ? '' : 'alwaysHide'}" role="img" aria-label=${translate('Answered')}>${icon('finished')}</span>
        ${button({ text: 'Photo', icon: 'camera', iconOnly: true, visible: hasCamera, run: () => loadCamera(asked) })}
      </div>
      ${kind === 'comments' && hasCamera ? '' : questionHelp(asked)} ${answer(asked, readOnly)}
      ${code.ciscomment === 'Y' ? photoStrip(photoOwnerOf(host.review, asked), { readOnly, onClose: () => host.onChange?.() }) : ''}
    </div>`;
}

/** Questions to be answered or read, by default all of the host's review. Those that are `leaving` fade out. */
export const reviewListTemplate = (
  host: QuestionHost,
  questions: readonly Question[] = host.review.questions.value,
  leaving?: (question: Question) => boolean,
) =>
  repeat(
    questions,
    ({ id }) => id,
    (question) =>
      guard([question, host], () =>
        reactivePart(
          () =>
            html`<div class="questionPlace ${leaving?.(question) ? 'fadeOut' : ''}">${card({ ...question, host })}</div>`,
        ),
      ),
  );

export const reviewTitleOf = (type: string): string => getBuffer('Rating Type', type).value;

/** Stands over a review among several. */
export const reviewListTemplateHeader = (type: string) =>
  reviewTitleOf(type) ? html`<h2 class="reviewTitle">${translate(reviewTitleOf(type))}</h2>` : '';
