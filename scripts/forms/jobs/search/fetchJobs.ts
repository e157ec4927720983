import { navigate } from '#core/navigation/navigate';
import { sync } from '#core/sync/sync';
import { message } from '#core/view/layers/message';

let isRunning = false;

export const tellNotRefreshed = (): void => message.popup('The jobs could not be refreshed.', 'long');

/** Asks the office for the jobs from one ISO date to another, and answers whether they came. */
export async function fetchJobs(start: string, end: string): Promise<boolean> {
  if (isRunning) return false;
  isRunning = true;
  try {
    if (!(await navigate.checkConnection(true))) return false;
    await sync.setManualSync(true);
    const hasCome = await sync.get(sync.wrapper({ start, end }));
    await sync.finaliseSync();
    if (!hasCome) tellNotRefreshed();
    return hasCome;
  } finally {
    isRunning = false;
  }
}
