import type { Fonts } from '../fonts';
import type { Strip } from '../shapes';

export interface WriterOptions {
  title: string;
  /** In points. */
  paperSize: readonly [width: number, height: number];
  fonts: Fonts;
}

export type WriterCommand = { open: WriterOptions } | { page: Strip[] } | { finish: true };

/** An empty reply means that the command was successful. The last reply contains the PDF. */
export type WriterReply = { pdf?: string; error?: string };

export interface PdfWriter {
  addPage(strips: Strip[]): void;
  /** Returns the PDF in base64. */
  finish(): Promise<string>;
  close(): void;
}

/**
 * If the worker doesn't reply for this long, the PDF has failed. A timer counts the seconds, because the clock also
 * runs while the phone sleeps.
 */
const MAX_SILENT_SECONDS = 60;

/** A web worker writes the finished pages while the app is still laying out the next ones. */
export function openPdfWriter(options: WriterOptions): PdfWriter {
  const worker = new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' });
  const send = (command: WriterCommand) => worker.postMessage(command);
  let silentSeconds = 0;
  let timer: ReturnType<typeof setInterval> | undefined;
  let reportTimeout = () => {};

  const lastReply = new Promise<WriterReply>((resolve) => {
    // If the phone runs out of memory, it ends the worker without an error.
    reportTimeout = () => resolve({ error: 'no answer' });
    worker.onerror = ({ message }) => resolve({ error: message || 'not loaded' });
    worker.onmessage = ({ data: reply }: MessageEvent<WriterReply>) => {
      silentSeconds = 0;
      if (reply.pdf || reply.error) resolve(reply);
    };
  });
  send({ open: options });

  return {
    addPage: (page) => send({ page }),
    async finish() {
      send({ finish: true });
      timer = setInterval(() => {
        silentSeconds++;
        if (silentSeconds > MAX_SILENT_SECONDS) reportTimeout();
      }, 1000);
      const { pdf, error } = await lastReply;
      if (!pdf) throw new Error(`The PDF could not be written: ${error}`);
      return pdf;
    },
    close() {
      clearInterval(timer);
      worker.terminate();
    },
  };
}
