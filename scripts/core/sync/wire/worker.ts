import { runWorkerStep, type WorkerReply, type WorkerRequest } from './workerSteps';

const answer = (message: WorkerReply): void => self.postMessage(message);

/** The thread that builds and parses messages, so that the screen need not wait. */
self.onmessage = ({ data: { id, process, data } }: MessageEvent<WorkerRequest>) => {
  try {
    answer({ id, result: runWorkerStep(process, data) });
  } catch (error) {
    answer({ id, failure: String(error) });
  }
};
