import { runWorkerStep, type WorkerReply, type WorkerRequest } from './workerSteps';

const sendToPage = (reply: WorkerReply): void => self.postMessage(reply);

/**
 * This file is the worker thread: it writes requests and parses replies, so that the screen doesn't freeze meanwhile.
 */
self.onmessage = ({ data: { id, process, data } }: MessageEvent<WorkerRequest>) => {
  try {
    sendToPage({ id, result: runWorkerStep(process, data) });
  } catch (error) {
    sendToPage({ id, failure: String(error) });
  }
};
