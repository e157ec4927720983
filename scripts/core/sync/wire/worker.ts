import { runWorkerStep, type WorkerReply, type WorkerRequest } from './workerSteps';

const sendToPage = (reply: WorkerReply): void => self.postMessage(reply);

/**
 * This file runs in the worker thread. It writes requests and parses replies there, so that the screen doesn't freeze
 * meanwhile.
 */
self.onmessage = ({ data: { id, stepName, input } }: MessageEvent<WorkerRequest>) => {
  try {
    sendToPage({ id, result: runWorkerStep(stepName, input) });
  } catch (error) {
    sendToPage({ id, failure: String(error) });
  }
};
