import { jobTypes } from './codes/lists';
import { createCodes, type OfficeRow } from './createRows';

/**
 * Creates the entries of a menu. The values of an entry are its code, title and icon, and the page or operation that it
 * opens. Some also have the code of a questionnaire or "Heading", CSS classes, and a value. `cdefapply` is the colour.
 */
const createMenu = (menuName: string, lines: string[][]): OfficeRow[] =>
  createCodes('Menu', ['ccode', 'cdesc', 'cmethod', 'ckeyaction', 'cdefault', 'cdefaultview', 'cvalue'], lines).map(
    (row, index) => ({ ...row, cprogram: menuName, cdefapply: String(index) }),
  );

/** The CSS classes of an entry that is disabled until the user has selected a job. */
const needsJob = 'jobDependent disabled';

/** The tabs at the bottom of each page. */
const tabs = createMenu('GlobalFooter', [
  ['GlobalHome', 'Home', 'home', 'home.html'],
  ['GlobalDaily', 'Today', 'checklist', 'menu.html?menu=Daily&type=List'],
  ['GlobalDiary', 'Diary', 'diary', 'diarySearch.html'],
  ['GlobalJobs', 'Jobs', 'organize', 'jobs.html'],
  ['GlobalMessages', 'Messages', 'chat', 'messages.html'],
  ['GlobalHelp', 'Page help', 'help', 'forceShow()'],
  ['GlobalMenu', 'Menu', 'menu', 'showDrawer()'],
]);

/** The menu that opens from the side of each page. The values are code, title, icon and page. */
const drawer = createMenu('Menu', [
  ['MenuJobSearch', 'Job Search', 'search', 'jobs.html?action=clear'],
  ['MenuJobTasks', 'Job Tasks', 'tasks', 'menu.html?menu=Jobs&menumode=Daily', '', needsJob],
  ['MenuJob', 'Job Menu', 'organize', 'menu.html?menu=Jobs', '', needsJob],
  ['MenuJobSummary', 'Job Summary', 'info', 'jobSummary.html?forcetitle=Summary', '', needsJob],
  ['MenuReviews', 'Review', 'checklist', 'reviewHeader.html', '', needsJob],
  ['MenuJobAdd', 'Add Job', 'plus', 'jobs.html?action=Add'],
  ['MenuFollowUp', 'Follow-up', 'bookmarks', 'followup.html'],
  ['MenuWaybills', 'Waybills', 'highway', 'waybills.html'],
  ['MenuTimes', 'Timesheet', 'time', 'timesheet.html'],
  ['MenuTasks', 'Tasks', 'ticked', 'tasks.html'],
  ['MenuStatus', 'Status', 'status', 'status.html'],
  ['MenuWarehouse', 'Warehouse', 'barcode', 'menu.html?menu=Warehouse'],
  ['MenuNews', 'News', 'bookmarks', 'news.html'],
  ['MenuHelp', 'Help', 'help', 'help.html'],
  ['MenuSync', 'Sync', 'sync', 'sync.html'],
  ['MenuSettings', 'Settings', 'settings', 'settings.html'],
  ['MenuPersonalise', 'Personalise', 'colour', 'settings.html?type=personalise'],
  ['MenuTools', 'Tools', 'tools', 'menu.html?menu=Tools'],
  ['MenuCodes', 'Refresh Codes', 'refresh', 'getCodes()'],
  ['MenuAbout', 'About', 'about', 'about.html'],
  ['MenuLogout', 'Log out', 'logout', 'logout()'],
]);

/**
 * The tasks of the day, in their order. Their titles must be different, because the app recognises the tasks by them.
 */
const dayTasks = createMenu('Daily', [
  ['DailyVehicleStart', 'Vehicle check', 'car', 'review.html', 'VehicleCheck'],
  ['DailyTimes', 'Crew and times', 'people', 'timesheet.html'],
  ['DailyJobsStart', 'Jobs', 'organize', 'diarySearch.html?call=daily'],
  ['DailyMaterials', 'Materials', 'tools', 'materials.html'],
  ['DailyFinish', 'End of day', 'notes', 'review.html', 'EndOfDay'],
]);

/**
 * Opens a questionnaire that is answered at each appointment of a job. Without "diary=true", it is answered once for
 * the job.
 */
const appointmentReview = 'review.html?isJob=true&diary=true&show=true';

/**
 * The menu of a job, in the order of the crew's work. The values are code, title, icon, page, and questionnaire or
 * "Heading". Some entries are also the tasks of an appointment.
 */
const jobMenu = createMenu('Jobs', [
  ['JobHeadHouse', 'At the house', '', '', 'Heading'],
  ['JobDetails', 'Details', 'info', 'jobDetails.html'],
  ['JobChecklist', 'Job checklist', 'checklist', 'review.html?isJob=true&show=true', 'JobChecklist'],
  ['JobWelcome', 'Before we start', 'people', 'review.html?isJob=true&lock=true', 'Welcome'],
  ['JobInventory', 'Inventory', 'items', 'inventory.html'],
  ['JobObjects', 'Objects', 'barcode', 'objects.html'],
  ['JobCheckOff', 'Check Off', 'ticked', 'checkList.html'],
  ['JobMaterials', 'Packing materials', 'packing', 'materials.html?isJob=true'],
  ['JobPhotos', 'Photos and papers', 'organize', 'files.html?isJob=true'],
  ['JobNotes', 'Notes', 'notes', 'jobNotes.html'],
  ['JobAddresses', 'Addresses', 'globe', 'address.html'],
  ['JobAddressBook', 'Address book', 'home', 'dsp.html?type=Addresses'],
  ['JobHeadClient', 'With the customer', '', '', 'Heading'],
  ['JobWalkthrough', 'Walkthrough', 'tasks', 'menu.html?menu=Client&lock=true'],
  ['JobSign', 'Handover', 'compose', `${appointmentReview}&lock=true`, 'Handover'],
  ['JobAccount', 'Account', 'calculator', 'account.html'],
  ['JobReports', 'Report', 'print', 'reports.html?isJob=true&diary=true'],
  ['JobPeople', 'People', 'people', 'dsp.html?type=People'],
  ['JobHeadOffice', 'With the office', '', '', 'Heading'],
  ['JobTimes', 'Times', 'time', 'timesheet.html?isJob=true'],
  // Its answers complete the appointment. This must be the last task, because the appointment then leaves the day's
  // list.
  ['JobFinished', 'Job finished', 'finished', appointmentReview, 'JobFinish'],
  ['JobSummary', 'Summary', 'bookmarks', 'jobSummary.html'],
  ['JobDiary', 'Job diary', 'diary', 'diary.html'],
  ['JobStatus', 'Status', 'status', 'status.html?isJob=true', '', 'lastStatus'],
  ['JobMessages', 'Job messages', 'chat', 'messages.html?isJob=true'],
  ['JobCosting', 'Costing', 'extraCoins', 'account.html?costing=true'],
  ['JobMaterialsRequired', 'Materials required', 'sent', 'materials.html?isJob=true&view=required'],
  ['JobMaterialsUsed', 'Materials used', 'received', 'materials.html?isJob=true&view=used'],
  ['JobWaybill', 'Waybill', 'highway', 'waybillDetails.html', '', 'jobWaybillCount'],
  ['JobEntry', 'Diary entry', 'diary', 'diaryDetails.html'],
]);

/**
 * The entries of the job's menu that are tasks of an appointment, each with the actions that need it, such as "UPLIFT".
 * The actions after "HIDE" don't have the task. All other entries are only in the menu.
 */
const actionsByTask: Record<string, string> = {
  JobDetails: 'ALL',
  JobChecklist: 'UPLIFT,PACK',
  JobWelcome: 'UPLIFT',
  JobInventory: 'SURVEY,UPLIFT,PACK',
  JobObjects: 'UPLIFT,PACK,CRATING,DELIVERY',
  JobCheckOff: 'UPLIFT,DELIVERY',
  JobMaterials: 'UPLIFT,PACK,CRATING',
  JobPhotos: 'SURVEY,UPLIFT,PACK,DELIVERY',
  JobNotes: 'SURVEY,CONTACT',
  JobWalkthrough: 'DELIVERY',
  JobSign: 'UPLIFT,DELIVERY',
  JobAccount: 'DELIVERY',
  JobTimes: 'ALL,HIDE,CONTACT',
  JobFinished: 'UPLIFT,DELIVERY',
  JobEntry: 'ALL',
};

const allJobTypes = jobTypes.map(({ ccode }) => ccode).join(',');

/**
 * The tasks that are only for some types of job (`cdomtypes`), or not for some (`cextypes`). A diary entry without a
 * job, such as a vehicle check, has only the task "Diary entry". This task is complete as soon as the user has read the
 * entry.
 */
const jobTypesByTask: Record<string, OfficeRow> = {
  JobDetails: { cdomtypes: allJobTypes },
  JobTimes: { cdomtypes: allJobTypes },
  JobObjects: { cdomtypes: 'ART' },
  JobEntry: { cextypes: allJobTypes },
};

const jobTasks = jobMenu.map(
  (row): OfficeRow => ({
    ...row,
    cjobtypes: actionsByTask[row.ccode!] ?? 'HIDE,ALL',
    ...jobTypesByTask[row.ccode!],
  }),
);

/** The menu for a customer who holds the device. */
const client = createMenu('Client', [
  ['Client1', 'After the move', 'tasks', 'review.html?isJob=true&lock=true', 'ClientFeedback', '', 'ClientFeedback'],
]);

/** The menu for the work in the warehouse. */
const warehouse = createMenu('Warehouse', [
  ['WarehouseSearch', 'Search objects', 'search', 'searchObject.html'],
  ['WarehouseLocate', 'Locate', 'barcode', 'locateObject.html'],
  ['WarehouseLocations', 'Locations', 'organize', 'locations.html'],
  ['WarehouseJob', 'Objects of the job', 'items', 'jobObjects.html', '', needsJob],
  ['WarehouseDiary', 'Warehouse diary', 'diary', 'diarySearch.html?diary=W'],
]);

/**
 * The menu with the pages that users seldom need: code, title, icon and page. Entries with "Beta" are hidden unless the
 * office tests them.
 */
const tools = createMenu('Tools', [
  ['ToolsPassword', 'Change Password', 'locked', 'password.html'],
  ['ToolsDelete', 'Delete Jobs', 'trash', 'delete.html'],
  ['ToolsBackup', 'Backup', 'save', 'backup.html'],
  ['ToolsWizard', 'Wizard', 'lightning', 'wizard.html'],
  ['ToolsMap', 'Map', 'globe', 'map.html'],
  ['ToolsResources', 'Resources', 'truck', 'resources.html', '', needsJob],
  ['ToolsEmployee', 'Employee', 'client', 'employee.html'],
  ['ToolsExpense', 'Expenses', 'calculator', 'expense.html'],
  ['ToolsLeave', 'Work Summary', 'diary', 'leave.html'],
  ['ToolsClaim', 'Claim', 'condition', 'claim.html'],
  ['ToolsPayment', 'Payment', 'extraCoins', 'payment.html'],
  ['ToolsCamera', 'Camera', 'camera', 'camera.html'],
  ['ToolsSupport', 'Support', 'phone', 'support.html'],
  ['ToolsSurvey', 'Client survey', 'items', 'clientSurvey.html'],
  ['ToolsDevice', 'Test tools', 'save', 'testTools.html'],
  ['ToolsTest', 'Test', 'lightning', 'test.html'],
]).map((row) => (row.ccode === 'ToolsTest' || row.ccode === 'ToolsSurvey' ? { ...row, cex: 'Beta' } : row));

export const officeMenuCodes = [...tabs, ...drawer, ...dayTasks, ...jobTasks, ...client, ...warehouse, ...tools];
