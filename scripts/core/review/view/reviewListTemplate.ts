import '#styles/shared/questions.css';
import { html } from 'lit';
import { guard } from 'lit/directives/guard.js';
import { repeat } from 'lit/directives/repeat.js';
import { photoStrip } from '#core/media/photoViews';
import { button } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { getBuffer } from '#session/codes';
import { translate } from '#session/language/translation';
import { isText, type Question } from '../question';
import { wantsAttention } from '../unanswered';
import { loadCamera, photosOf } from './answering';
import { commentBox } from './controls';
import { followed } from './followed';
import type { Asked, QuestionHost } from './host';
import { answerText, kindOf } from './kinds';
import { help, questionLines, showsComment } from './wording';

function answer(asked: Asked, readOnly: boolean) {
  const { control, fixed } = kindOf(asked);
  if (!readOnly)
    return html`<div class="reviewTemplateEditEdit">${control?.(asked)}${showsComment(asked) ? commentBox(asked) : ''}</div>`;
  const { racomments } = asked.row.value;
  return html`
    ${fixed?.(asked) ?? html`<p class="questionText questionAnswer">${answerText(asked) || translate('No Answer')}</p>`}
    ${showsComment(asked) && racomments ? html`<p class="questionText">${racomments}</p>` : ''}`;
}

function card(asked: Asked) {
  const { host, code, kind, row } = asked;
  if (kind === 'heading')
    return html`<div class="questionHeading"><h2>${questionLines(asked)}</h2>${help(asked)}</div>`;
  const readOnly = host.readOnly?.() ?? false;
  const isDone = !isText(asked) && !wantsAttention(row.value);
  const hasCamera = code.ciscomment === 'Y' && !readOnly;
  return html`
    <div class="card question" role="group" aria-label=${translate(row.value.radesc)}>
      <div class="questionTop" ?hidden=${kind === 'comments' && !hasCamera}>
        <h3>${kind === 'comments' ? help(asked) : questionLines(asked)}</h3>
        <span class="questionDone ${isDone ? '' : 'alwaysHide'}" role="img" aria-label=${translate('Answered')}>${icon('finished')}</span>
        ${button({ text: 'Photo', icon: 'camera', iconOnly: true, shown: hasCamera, run: () => loadCamera(asked) })}
      </div>
      ${kind === 'comments' && hasCamera ? '' : help(asked)} ${answer(asked, readOnly)}
      ${code.ciscomment === 'Y' ? photoStrip(photosOf(host.review, asked), { readOnly, closed: () => host.changed?.() }) : ''}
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
        followed(
          () =>
            html`<div class="questionPlace ${leaving?.(question) ? 'fadeOut' : ''}">${card({ ...question, host })}</div>`,
        ),
      ),
  );

export const titleOf = (type: string): string => getBuffer('Rating Type', type).value;

/** Stands over a review among several. */
export const reviewListTemplateHeader = (type: string) =>
  titleOf(type) ? html`<h2 class="reviewTitle">${translate(titleOf(type))}</h2>` : '';
