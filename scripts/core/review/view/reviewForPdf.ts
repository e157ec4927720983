import '#styles/shared/questions.css';
import { signal } from '@preact/signals-core';
import { html } from 'lit';
import { shrinkForPdf } from '#core/media/photos/pictures';
import { file } from '#records/files/file';
import { translate } from '#session/language/translation';
import { isTextOnly, type Question } from '../question';
import type { Review } from '../review';
import { photoOwnerOf } from './answering';
import { answerText, storedAnswer } from './kinds';
import { questionHelp, questionLines, shouldShowComment } from './wording';

/** How a paper writes its dates; in the user's notation without it. */
type DisplayDate = (value: string, withTime: boolean) => string;

async function photos(review: Review, question: Question) {
  const rows = question.code.ciscomment === 'Y' ? await file.get(photoOwnerOf(review, question)) : [];
  const urls = await Promise.all(rows.flatMap((row) => file.getUrl(row) || []).map(shrinkForPdf));
  return urls.map((url) => html`<img class="reviewPhoto" alt="" src=${url}>`);
}

async function answer(review: Review, question: Question, hasPhoto: boolean, displayDate?: DisplayDate) {
  const text = answerText(question);
  if (!text && isTextOnly(question)) return '';
  if (text && question.kind === 'signature') {
    // By the review's own keys: while it is printed, the user may have gone on to another job or diary entry.
    const owner = { rp: review.fileKey, ddid: review.options.ddid || undefined };
    const [given] = await file.get({ ...owner, type: 'Signature', ref: String(question.id) });
    const url = given && file.getUrl(given);
    if (url) return html`<img class="reviewCanvas" alt="" src=${url}>`;
    return translate('Signature on file');
  }
  if (text && displayDate && question.kind.startsWith('date'))
    return displayDate(storedAnswer(question), question.kind !== 'date');
  // A photo is an answer too.
  return text || (hasPhoto ? '' : translate('No Answer'));
}

async function onPaper(review: Review, question: Question, displayDate?: DisplayDate) {
  const pictures = await photos(review, question);
  const { kind, row } = question;
  if (kind === 'heading')
    return html`<div class="paperHeading"><h3>${questionLines(question)}</h3>${questionHelp(question)}</div>`;
  const comment = shouldShowComment(question) && row.value.racomments;
  const isWide = ['comments', 'signature', 'editor'].includes(kind);
  return html`
    <div class="paperQuestion prevent-split ${isWide ? 'whole' : ''}">
      <div class="label">${kind === 'comments' ? '' : questionLines(question)}${questionHelp(question)}</div>
      <div class="reviewTemplateEditPrint questionText">${await answer(review, question, pictures.length > 0, displayDate)}</div>
      ${comment ? html`<p class="paperComment questionText">${comment}</p>` : ''}
    </div>
    <div class="paperPhotos">${pictures}</div>`;
}

/** As it is answered now: its photos take their time. */
const asAnswered = (question: Question): Question => ({ ...question, row: signal(question.row.value) });

/** All questions with their answers, photos and signatures, ready for `exportToPdf`. */
export async function drawReviewForPdf(review: Review, displayDate?: DisplayDate) {
  await review.waitUntilStored();
  return Promise.all(review.questions.value.map((question) => onPaper(review, asAnswered(question), displayDate)));
}
