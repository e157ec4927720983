import type { Cells } from './cellKinds';

/** An office may name a file without its content, which then stays as it is; or write before it what it is. */
export function readContent(file: Cells): void {
  const { fidata } = file;
  if (!fidata) delete file.fidata;
  if (typeof fidata !== 'string' || !fidata.startsWith('data:')) return;
  const start = fidata.indexOf(',');
  file.fiencoding ||= fidata.slice('data:'.length, start).split(';')[0]!;
  file.fidata = fidata.slice(start + 1);
}
