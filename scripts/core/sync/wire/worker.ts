import { runStep, type WorkerAnswer, type WorkerRequest } from './steps';

const answer = (message: WorkerAnswer): void => self.postMessage(message);

/** The thread that builds and parses messages, so that the screen need not wait. */
self.onmessage = ({ data: { id, process, data } }: MessageEvent<WorkerRequest>) => {
  try {
    answer({ id, result: runStep(process, data) });
  } catch (error) {
    answer({ id, failure: String(error) });
  }
};
