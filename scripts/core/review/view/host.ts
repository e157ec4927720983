import type { Question } from '../question';
import type { Review } from '../review';

/** What the screen that shows a review hands to its questions. Make one for each review, and keep it. */
export interface QuestionHost {
  review: Review;
  /** Answers show as text. It is followed while drawing. */
  readOnly?(): boolean;
  /** Leaves out the buttons that confirm a typed answer. */
  hideTick?: boolean;
  /** Something of the review was stored: an answer, even half of one, or a photo. */
  onChange?(): unknown;
  /** The user is through with a question, and its answer is stored. `goNext` is false where he may want to look again. */
  onAnswered?(question: Question, goNext: boolean): unknown;
  /** A "sync" button was pressed with everything answered. */
  onSubmit?(toSync: boolean): unknown;
  /** A "clear" button was pressed and confirmed. */
  onSubmitFeedback?(): unknown;
}

/** A question where it is shown. */
export interface DisplayedQuestion extends Question {
  host: QuestionHost;
}
