import type { Fonts } from '../fonts';
import type { Strip } from '../shapes';

export interface WriterOptions {
  title: string;
  /** Of the paper, in points. */
  paperSize: readonly [width: number, height: number];
  fonts: Fonts;
}

export type WriterCommand = { open: WriterOptions } | { page: Strip[] } | { finish: true };
/** An empty answer says that a page is done. */
export type WriterReply = { pdf?: string; error?: string };

export interface PdfWriter {
  addPage(strips: Strip[]): void;
  /** The document in base64. */
  finish(): Promise<string>;
  close(): void;
}

/** Counted in ticks and not by the clock, which runs on while the phone sleeps. */
const silentSeconds = 60;

/** Writes in a worker, while the next pages are still being prepared. */
export function openPdfWriter(opening: WriterOptions): PdfWriter {
  const worker = new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' });
  const send = (order: WriterCommand) => worker.postMessage(order);
  let silence = 0;
  let watch: ReturnType<typeof setInterval> | undefined;
  let giveUp = () => {};

  const outcome = new Promise<WriterReply>((resolve) => {
    // A worker that is ended for want of memory says nothing at all.
    giveUp = () => resolve({ error: 'no answer' });
    worker.onerror = ({ message }) => resolve({ error: message || 'not loaded' });
    worker.onmessage = ({ data }: MessageEvent<WriterReply>) => {
      silence = 0;
      if (data.pdf || data.error) resolve(data);
    };
  });
  send({ open: opening });

  return {
    addPage: (page) => send({ page }),
    async finish() {
      send({ finish: true });
      watch = setInterval(() => ++silence > silentSeconds && giveUp(), 1000);
      const { pdf, error } = await outcome;
      if (!pdf) throw new Error(`The PDF could not be written: ${error}`);
      return pdf;
    },
    close() {
      clearInterval(watch);
      worker.terminate();
    },
  };
}
