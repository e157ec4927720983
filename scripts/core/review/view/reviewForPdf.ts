import '#styles/shared/questions.css';
import { signal } from '@preact/signals-core';
import { html } from 'lit';
import { shrinkForPdf } from '#core/media/photos/pictures';
import { file } from '#records/files/file';
import { translate } from '#session/language/translation';
import { isTextOnly, type Question } from '../question';
import type { Review } from '../review';
import { photoOwnerOf } from './answering';
import { answerText, unformattedAnswer } from './kinds';
import { questionHelp, questionLines, shouldShowComment } from './wording';

/** Formats a date for the PDF. By default, dates look as on the screen. */
type DisplayDate = (value: string, withTime: boolean) => string;

async function drawPhotos(review: Review, question: Question) {
  const hasCamera = question.code.ciscomment === 'Y';
  const photos = hasCamera ? await file.get(photoOwnerOf(review, question)) : [];
  const urls = await Promise.all(photos.flatMap((photo) => file.getUrl(photo) || []).map(shrinkForPdf));
  return urls.map((url) => html`<img class="reviewPhoto" alt="" src=${url}>`);
}

/** Draws the signature that answers a question, or the text "Signature on file" if it is only on the server. */
async function drawSignature(review: Review, question: Question) {
  // The user may have opened another job meanwhile, so use the keys of the review and not the current ones.
  const owner = { rp: review.fileKey, ddid: review.options.ddid || undefined };
  const [signature] = await file.get({ ...owner, type: 'Signature', ref: String(question.id) });
  const url = signature && file.getUrl(signature);
  return url ? html`<img class="reviewCanvas" alt="" src=${url}>` : translate('Signature on file');
}

/**
 * Draws the answer to a question for the PDF of a review. Draws "No Answer" if there is neither an answer nor a photo.
 * `displayDate` formats dates if the report has a date format of its own.
 */
async function drawAnswer(review: Review, question: Question, hasPhoto: boolean, displayDate?: DisplayDate) {
  const text = answerText(question);
  if (!text) return hasPhoto || isTextOnly(question) ? '' : translate('No Answer');
  if (question.kind === 'signature') return drawSignature(review, question);
  const hasTime = question.kind !== 'date';
  if (displayDate && question.kind.startsWith('date')) return displayDate(unformattedAnswer(question), hasTime);
  return text;
}

/**
 * Draws a question for the PDF of a review, with its answer (`reviewTemplateEditPrint`), its comment and its photos.
 */
async function drawQuestion(review: Review, question: Question, displayDate?: DisplayDate) {
  const photos = await drawPhotos(review, question);
  const { kind, row } = question;
  if (kind === 'heading')
    return html`<div class="paperHeading"><h3>${questionLines(question)}</h3>${questionHelp(question)}</div>`;
  const comment = shouldShowComment(question) && row.value.racomments;
  const needsFullWidth = ['comments', 'signature', 'editor'].includes(kind);
  return html`
    <div class="paperQuestion prevent-split ${needsFullWidth ? 'whole' : ''}">
      <div class="label">${kind === 'comments' ? '' : questionLines(question)}${questionHelp(question)}</div>
      <div class="reviewTemplateEditPrint questionText">${await drawAnswer(review, question, photos.length > 0, displayDate)}</div>
      ${comment ? html`<p class="paperComment questionText">${comment}</p>` : ''}
    </div>
    <div class="paperPhotos">${photos}</div>`;
}

/**
 * Returns a copy of the question that keeps its current answer, because the user may change it while the photos are
 * read.
 */
const withCurrentAnswer = (question: Question): Question => ({ ...question, row: signal(question.row.value) });

/** Draws a review (a questionnaire) for a PDF: all questions with their answers, photos and signatures. */
export async function drawReviewForPdf(review: Review, displayDate?: DisplayDate) {
  await review.waitUntilStored();
  return Promise.all(
    review.questions.value.map((question) => drawQuestion(review, withCurrentAnswer(question), displayDate)),
  );
}
