import { jobTypes } from './codes/lists';
import { createCodes, type OfficeRow } from './createRows';

/**
 * The values of an entry are its code, title and icon, the page or operation that it opens, a questionnaire or
 * "Heading", and CSS classes. In the menu for customers, `cvalue` repeats the questionnaire. `cdefapply` is the colour
 * of the icon.
 */
const createMenu = (menuName: string, lines: string[][]): OfficeRow[] =>
  createCodes('Menu', ['ccode', 'cdesc', 'cmethod', 'ckeyaction', 'cdefault', 'cdefaultview', 'cvalue'], lines).map(
    (row, index) => ({ ...row, cprogram: menuName, cdefapply: String(index) }),
  );

const needsJob = 'jobDependent disabled';

const tabs = createMenu('GlobalFooter', [
  ['GlobalHome', 'Home', 'home', 'home.html'],
  ['GlobalDaily', 'Today', 'checklist', 'menu.html?menu=Daily&type=List'],
  ['GlobalDiary', 'Diary', 'diary', 'diarySearch.html'],
  ['GlobalJobs', 'Jobs', 'organize', 'jobs.html'],
  ['GlobalMessages', 'Messages', 'chat', 'messages.html'],
  ['GlobalHelp', 'Page help', 'help', 'forceShow()'],
  ['GlobalMenu', 'Menu', 'menu', 'showDrawer()'],
]);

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

/** The titles must be different, because the app recognises the tasks by them. */
const dayTasks = createMenu('Daily', [
  ['DailyVehicleStart', 'Vehicle check', 'car', 'review.html', 'VehicleCheck'],
  ['DailyTimes', 'Crew and times', 'people', 'timesheet.html'],
  ['DailyJobsStart', 'Jobs', 'organize', 'diarySearch.html?call=daily'],
  ['DailyMaterials', 'Materials', 'tools', 'materials.html'],
  ['DailyFinish', 'End of day', 'notes', 'review.html', 'EndOfDay'],
]);

/**
 * Without "diary=true", a questionnaire is answered once for the job and not at each appointment. Without "show=true",
 * it is only a task, and isn't in the plain job menu. With "lock=true", a customer holds the device, and can only leave
 * the page with a password.
 */
const appointmentReview = 'review.html?isJob=true&diary=true&show=true';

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
  // Its answers complete the appointment, which then leaves the day's list. So this must be the last task.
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
 * The tasks of an appointment depend on its action: "ALL,HIDE,CONTACT" stands for all actions except "CONTACT". Entries
 * that are missing here are only in the menu.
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
 * Some tasks are only for these types of job (`cdomtypes`), or not for them (`cextypes`). So a diary entry without a
 * job, such as a vehicle check, only has the task "Diary entry", which is complete as soon as the user has read the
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

const client = createMenu('Client', [
  ['Client1', 'After the move', 'tasks', 'review.html?isJob=true&lock=true', 'ClientFeedback', '', 'ClientFeedback'],
]);

const warehouse = createMenu('Warehouse', [
  ['WarehouseSearch', 'Search objects', 'search', 'searchObject.html'],
  ['WarehouseLocate', 'Locate', 'barcode', 'locateObject.html'],
  ['WarehouseLocations', 'Locations', 'organize', 'locations.html'],
  ['WarehouseJob', 'Objects of the job', 'items', 'jobObjects.html', '', needsJob],
  ['WarehouseDiary', 'Warehouse diary', 'diary', 'diarySearch.html?diary=W'],
]);

/** Entries with "Beta" are hidden unless the office tests them. */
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
