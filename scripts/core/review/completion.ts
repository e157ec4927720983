import { remcost } from '#records/items/remcost';
import { sendAllMessages } from './messages';
import type { Review } from './review';

/** Reviews by the customer aren't tasks. Returns whether the review is complete. */
export async function finishTaskIfComplete(review: Review): Promise<boolean> {
  const { isComplete, isJob, options } = review;
  if (isComplete && !options.type.startsWith('Client')) await remcost.finishPendingTask(isJob ? 'Jobs' : undefined);
  return isComplete;
}

/** Call this when the user leaves or submits a review. */
export async function testComplete(review: Review): Promise<void> {
  // Change the task before the first `await`, because the page that opens next starts another task.
  const taskChange = review.isComplete ? finishTaskIfComplete(review) : remcost.clearPendingTask();
  void sendAllMessages(review);
  await taskChange;
}
