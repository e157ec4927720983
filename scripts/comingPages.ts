/** Pages that menus lead to already and that are still to be built. A file in views/ takes its name's place here. */
const names = `about account address backup barcode camera checkList claim clientSurvey delete diary diaryDetails diarySearch diarySummary dsp
  dspDetails employee expense followup help helpDetails jobDetails jobNotes jobObjects jobs jobSummary
  leave locateObject locations materials message messages news newsDetails object objects password report reports
  resources searchObject settings support sync tasks timesheet waybillDetails waybills wizard`;

const coming = () => import('../views/coming');

/** All of them lead to one page that says what will stand there. */
export const comingPages: Record<string, typeof coming> = Object.fromEntries(
  names.split(/\s+/).map((name) => [`../views/${name}.ts`, coming]),
);
