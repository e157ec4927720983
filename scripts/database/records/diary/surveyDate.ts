import type { Diary } from '#database/rows';
import { removal } from '../jobs/removal';
import { reloadCurrentRemoval } from './currentJob';

/** A job's own survey date is that of its survey in the diary. Whoever moves this one moves both. */
export async function followSurvey(before: Diary, after: Diary): Promise<void> {
  const { ddkeyaction, dddateiso, ddtime, rpidnumber } = before;
  if (ddkeyaction !== 'Survey' || (after.dddateiso === dddateiso && after.ddtime === ddtime)) return;
  const [job] = await removal.getByRp(rpidnumber);
  if (!job || job.rsminspectioniso !== dddateiso) return;
  const { tableID } = job;
  await removal.save({
    tableID,
    rsminspection: after.dddate,
    rsminspectioniso: after.dddateiso,
    ...(after.ddtime !== ddtime && { rsmtime: after.ddtime }),
    _unasked: true,
  });
  await reloadCurrentRemoval();
}
