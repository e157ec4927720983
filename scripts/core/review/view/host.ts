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
  /** Called when an answer was stored, or when photos may have changed. */
  onChange?(): unknown;
  /** Called when the user makes a pause while typing an answer. */
  onTyping?(): void;
  /**
   * Called when the user has finished a question. `goNext` is false if they may want to look at their answer again, or
   * if a comment is missing.
   */
  onAnswered?(question: Question, goNext: boolean): unknown;
  /** Called for a button "sync", if all questions are answered. */
  onSubmit?(toSync: boolean): unknown;
  /** Called for a button "clear", after the user has confirmed it. */
  onSubmitFeedback?(): unknown;
}

export interface DisplayedQuestion extends Question {
  host: QuestionHost;
}
