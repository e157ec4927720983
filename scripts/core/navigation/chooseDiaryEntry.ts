import { showActionSheet } from '#core/view/dialogs/actionSheet';
import type { DiaryEntry } from '#database/rows';
import { clearEntryWithoutWork, isWithoutWork } from '#records/diary/currentJob';
import { diary } from '#records/diary/diary';
import { current, setDiary } from '#session/current';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';
import { hasStartedToday, readDayTasks } from './workflow/dayTasks';

/** The diary with the appointments of the crews. Payments and notes aren't in it. */
const CREW_DIARY = 'O';

/**
 * Selects the job's diary entry of today, to which photos and other work will belong. If the job was opened from the
 * list of jobs, no entry is selected yet. Returns false only if the user has to choose between several, and cancels.
 */
export async function chooseDiaryEntry(jobNumber = current.removal.rnumber): Promise<boolean> {
  const hasSelectedEntry = !!current.diary.ddid;
  if (hasSelectedEntry || !jobNumber) return true;
  const today = dates.workDay();
  const todaysEntries = await diary.get({
    rp: jobNumber,
    diary: CREW_DIARY,
    dateField: 'dddateiso',
    start: today,
    end: today,
  });
  const labelOf = ({ ddtime: time, dddesc: title }: DiaryEntry) =>
    joinWithDashes(measures.displayTime(time), translate(title));
  const choices = todaysEntries.map((diaryEntry) => ({ diaryEntry, text: labelOf(diaryEntry) }));
  const choice = choices.length > 1 ? await showActionSheet(choices, 'Which visit is it about?') : choices[0];
  if (choice) setDiary([choice.diaryEntry]);
  const hasCancelled = choices.length > 0 && !choice;
  return !hasCancelled;
}

/**
 * The job menu was last shown for this appointment. If the office moves the appointment to another day, the crew no
 * longer works at it.
 */
let lastAppointmentInMenu = { tableID: 0, dddateiso: '' };

const isLastAppointmentInMenu = ({ tableID: rowId, dddateiso: day }: DiaryEntry): boolean =>
  rowId === lastAppointmentInMenu.tableID && day === lastAppointmentInMenu.dddateiso;

/** Appointments are listed in a diary, such as "O" for that of the crews. Few offices also list payments there. */
const isAppointment = (entry: DiaryEntry): boolean => !!entry.dddiary && !isWithoutWork(entry);

/**
 * Returns the appointment at which the crew is already working, if the user has opened another diary entry of the job
 * only to look at it: a payment, or an appointment on a later day.
 */
async function findAppointmentInProgress(viewedEntry: DiaryEntry): Promise<DiaryEntry | undefined> {
  const { rpidnumber: jobNumber, dddateiso: day } = viewedEntry;
  const today = dates.workDay();
  const isOpenedForWork = isAppointment(viewedEntry) && day <= today;
  if (!jobNumber || isOpenedForWork) return undefined;
  const tasks = await readDayTasks();
  if (!isWithoutWork(viewedEntry) && hasStartedToday(viewedEntry, tasks)) return undefined;
  const unfinishedEntries = await diary.get({ rp: jobNumber, completedNot: 'Y' });
  const startedAppointments = unfinishedEntries.filter(
    (entry) => isAppointment(entry) && hasStartedToday(entry, tasks),
  );
  const isToday = ({ dddateiso: appointmentDay }: DiaryEntry) => appointmentDay === today;
  // Prefer the appointment for which the job menu was last shown. Otherwise, take the last one of today.
  return startedAppointments.find(isLastAppointmentInMenu) ?? startedAppointments.findLast(isToday);
}

/**
 * Selects the appointment at which the crew is working, after the user has only looked at another diary entry of the
 * job. Otherwise, the job menu would show the tasks of the other entry.
 */
export async function resumeDiaryEntry(): Promise<void> {
  const viewedEntry = current.diary;
  const appointment = await findAppointmentInProgress(viewedEntry);
  if (current.diary === viewedEntry) {
    if (appointment) setDiary([appointment]);
    else clearEntryWithoutWork();
  }
  if (current.diary.dddiary) lastAppointmentInMenu = current.diary;
}
