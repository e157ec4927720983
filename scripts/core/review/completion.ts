import { remcost } from '#records/items/remcost';
import { sendAllMessages } from './messages';
import type { Review } from './review';

/**
 * Marks the task that has opened the review as finished, if the review is complete. Returns whether it is complete. The
 * customer's reviews aren't tasks.
 */
export async function finishTaskIfComplete(review: Review): Promise<boolean> {
  const { isComplete, isJob, options } = review;
  if (isComplete && !options.type.startsWith('Client')) await remcost.finishPendingTask(isJob ? 'Jobs' : undefined);
  return isComplete;
}

/**
 * Is called when the user leaves or submits a review. Finishes its task if the review is complete, and sends the
 * messages that its answers cause.
 */
export async function testComplete(review: Review): Promise<void> {
  // This has to begin before the first `await`, because the page that opens next starts its own task.
  const taskChange = review.isComplete ? finishTaskIfComplete(review) : remcost.clearPendingTask();
  void sendAllMessages(review);
  await taskChange;
}
