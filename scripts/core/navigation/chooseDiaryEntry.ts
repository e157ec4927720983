import { choose } from '#core/view/dialogs/actionSheet';
import type { Diary } from '#database/rows';
import { diary } from '#records/diary/diary';
import { current, setDiary } from '#session/current';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';
import { hasStartedToday, readDayTasks } from './workflow/dayTasks';

/**
 * Selects the appointment of today at which the user works on the job, because a job that is opened from the list of
 * jobs comes without one. Asks the user if there are several. Returns false only if they don't choose any.
 */
export async function chooseDiaryEntry(rp = current.removal.rnumber): Promise<boolean> {
  if (current.diary.ddid || !rp) return true;
  const today = dates.workDay();
  // "O" is the diary of the crews. Payments and notes aren't in it.
  const appointments = await diary.get({ rp, diary: 'O', dateField: 'dddateiso', start: today, end: today });
  const textOf = ({ ddtime: time, dddesc: title }: Diary) =>
    joinWithDashes(measures.displayTime(time), translate(title));
  const choices = appointments.map((entry) => ({ entry, text: textOf(entry) }));
  const choice = choices.length > 1 ? await choose(choices, 'Which visit is it about?') : choices[0];
  if (choice) setDiary([choice.entry]);
  return !!choice || !choices.length;
}

/**
 * The appointment for which the job menu was last shown. Its date belongs to it: if the office moves the appointment to
 * another day, the crew no longer works at it.
 */
let lastAppointment = { tableID: 0, dddateiso: '' };

const isLastAppointment = ({ tableID, dddateiso }: Diary): boolean =>
  tableID === lastAppointment.tableID && dddateiso === lastAppointment.dddateiso;

/**
 * Returns the appointment at which the crew already works, if the user has only looked up `entry`: a payment, or an
 * appointment of a later day. Returns undefined if the user has opened `entry` to work there, or if no work has begun.
 */
async function findAppointmentInProgress(entry: Diary): Promise<Diary | undefined> {
  const { rpidnumber: jobNumber, dddateiso: day, dddiary: diaries } = entry;
  const today = dates.workDay();
  // Only appointments belong to a diary, such as "O" for the one of the crews.
  const isAppointment = !!diaries;
  if (!jobNumber || (isAppointment && day <= today)) return undefined;
  const tasks = await readDayTasks();
  if (hasStartedToday(entry, tasks)) return undefined;
  const openEntries = await diary.get({ rp: jobNumber, completedNot: 'Y' });
  const startedAppointments = openEntries.filter((open) => open.dddiary && hasStartedToday(open, tasks));
  return (
    startedAppointments.find(isLastAppointment) ?? startedAppointments.findLast(({ dddateiso }) => dddateiso === today)
  );
}

/**
 * Selects the appointment at which the crew works again, after the user has only looked up another diary entry of the
 * job, such as a payment. Otherwise the job menu would show the tasks of that entry.
 */
export async function resumeDiaryEntry(): Promise<void> {
  const viewedEntry = current.diary;
  const appointment = await findAppointmentInProgress(viewedEntry);
  if (appointment && current.diary === viewedEntry) setDiary([appointment]);
  if (current.diary.dddiary) lastAppointment = current.diary;
}
