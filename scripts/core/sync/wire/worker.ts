import { runWorkerStep, type WorkerReply, type WorkerRequest } from './workerSteps';

const sendToPage = (reply: WorkerReply): void => self.postMessage(reply);

/** This file runs in the worker thread. `addWorker` starts it, and sends it the steps. */
self.onmessage = ({ data: { id, stepName, input } }: MessageEvent<WorkerRequest>) => {
  try {
    sendToPage({ id, result: runWorkerStep(stepName, input) });
  } catch (error) {
    sendToPage({ id, failure: String(error) });
  }
};
