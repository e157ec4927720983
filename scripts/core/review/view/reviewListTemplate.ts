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

function answerPart(question: DisplayedQuestion, readOnly: boolean) {
  const { control, readOnlyView } = answerKindOf(question);
  const hasComment = shouldShowComment(question);
  if (!readOnly)
    return html`<div class="reviewTemplateEditEdit">${control?.(question)}${hasComment ? commentBox(question) : ''}</div>`;
  const { racomments: comment } = question.row.value;
  return html`
    ${readOnlyView?.(question) ?? html`<p class="questionText questionAnswer">${answerText(question) || translate('No Answer')}</p>`}
    ${hasComment && comment ? html`<p class="questionText">${comment}</p>` : ''}`;
}

function questionCard(question: DisplayedQuestion) {
  const { host, code, kind, row } = question;
  if (kind === 'heading')
    return html`<div class="questionHeading"><h2>${questionLines(question)}</h2>${questionHelp(question)}</div>`;
  const readOnly = host.readOnly?.() ?? false;
  const isAnswered = !isTextOnly(question) && !isUnanswered(row.value);
  const hasPhotos = code.ciscomment === 'Y';
  const hasCamera = hasPhotos && !readOnly;
  return html`
    <div class="card question" role="group" aria-label=${translate(row.value.radesc)}>
      <div class="questionTop" ?hidden=${kind === 'comments' && !hasCamera}>
        <h3>${kind === 'comments' ? questionHelp(question) : questionLines(question)}</h3>
        <span class="questionDone ${isAnswered ? '' : 'alwaysHide'}" role="img" aria-label=${translate('Answered')}>${icon('finished')}</span>
        ${button({ text: 'Photo', icon: 'camera', iconOnly: true, visible: hasCamera, run: () => loadCamera(question) })}
      </div>
      ${kind === 'comments' && hasCamera ? '' : questionHelp(question)} ${answerPart(question, readOnly)}
      ${hasPhotos ? photoStrip(photoOwnerOf(host.review, question), { readOnly, onClose: () => host.onChange?.() }) : ''}
    </div>`;
}

/** Questions for which `isLeaving` returns true fade out, because the user has just answered them. */
export const reviewListTemplate = (
  host: QuestionHost,
  questions: readonly Question[] = host.review.questions.value,
  isLeaving?: (question: Question) => boolean,
) =>
  repeat(
    questions,
    ({ id }) => id,
    (question) =>
      guard([question, host], () =>
        reactivePart(
          () =>
            html`<div class="questionPlace ${isLeaving?.(question) ? 'fadeOut' : ''}">${questionCard({ ...question, host })}</div>`,
        ),
      ),
  );

export const reviewTitleOf = (type: string): string => getBuffer('Rating Type', type).value;

export const reviewListTemplateHeader = (type: string) =>
  reviewTitleOf(type) ? html`<h2 class="reviewTitle">${translate(reviewTitleOf(type))}</h2>` : '';
