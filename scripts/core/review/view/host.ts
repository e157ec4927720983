import type { Question } from '../question';
import type { Review } from '../review';

/**
 * The page or dialog that shows a review. Create one for each review and use the same object for all drawings, because
 * a new object draws all questions again.
 */
export interface QuestionHost {
  review: Review;
  /** Whether the answers show as text. The questions are drawn again when a signal changes that this function reads. */
  readOnly?(): boolean;
  /** Hides the buttons with which the user confirms a typed answer. */
  hideTick?: boolean;
  /** Is called when an answer or a photo was stored, also while the user is still typing. */
  onChange?(): unknown;
  /**
   * Is called when the user has finished a question. `goNext` is false if they may want to look at their answer again.
   */
  onAnswered?(question: Question, goNext: boolean): unknown;
  /** Is called for a button "sync", if all questions are answered. */
  onSubmit?(toSync: boolean): unknown;
  /** Is called for a button "clear", after the user has confirmed it. */
  onSubmitFeedback?(): unknown;
}

/** A question together with the page or dialog that shows it. */
export interface DisplayedQuestion extends Question {
  host: QuestionHost;
}
