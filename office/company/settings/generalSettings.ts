import { createSettings } from './createSettings';

const rowCounts = '1,2,3,4,5,None,Disabled';

const settings = createSettings({
  General: [
    ['StartingPage', 'Start page', 'Home', 'Home,Today,Diary,Jobs'],
    ['TavuLanguage', 'Language', 'English', 'English,German,Spanish,French'],
    ['DateDisplayFormat', 'Dates', 'DD/MM/YYYY', 'DD/MM/YYYY,MM/DD/YYYY'],
    ['Use24HourTime', '24-hour clock', 'Yes'],
    ['decimalseparator', 'Decimal separator', 'Point', 'Point,Comma'],
    ['LockScreenOrientation', 'Screen orientation', 'Free', 'Free,Portrait,Landscape'],
    ['ShowHelpIcon', 'Help icon', 'Always', 'Always,Briefly,Never'],
    ['ClientPasswordLock', 'Password to leave the pages of customers', 'crate'],
    ['ShowAdmin', 'Show office settings', 'Yes'],
    ['Mode', 'Mode', 'Live', 'Live,Beta'],
    ['AppInsights', 'Send usage figures', 'No'],
    ['DebugEvents', 'Record every key press', 'No'],
    ['ResetDefaults', 'Reset to defaults', 'Keep', 'Reset', 'Puts all settings back to those of the office.'],
  ],
  'Home Page': [
    ['HomeTasks', "Rows in Today's Schedule", '3', `${rowCounts},10`],
    ['HomeTasklist', "Rows in Today's Tasks", 'Disabled', rowCounts],
    ['HomeInbox', 'Rows in My Inbox', '2', rowCounts],
    ['HomeNews', 'Rows in Current News', '1', rowCounts],
    ['HomeTips', 'Tip of the Day', 'Yes'],
    ['HomeEvents', 'Rows in Events & Notifications', 'Disabled', rowCounts],
  ],
  'Day and Tasks': [
    ['WorkflowEnabled', 'Guide through the day', 'Yes'],
    ['WorkflowNavigation', 'Previous and Next buttons', 'Yes'],
    ['WorkflowOrderEnforced', 'Tasks in their order only', 'No'],
    ['DiarySummaryDailyMenu', 'Diary summary in the day menu', 'No'],
    ['ListViewIconStyle', 'Icon style', 'Filled', 'Filled,Circles,Icons'],
    ['ListViewIconColour', 'Icon colours', 'Single', 'Single,Multiple'],
  ],
  Units: [
    ['UserVolume', 'Volumes', 'Meters', 'Meters,Feet'],
    ['PreferredMeasure', 'Lengths', 'cm', 'cm,mm,in'],
    ['PreferredWeightDisplay', 'Weights', 'Disabled', 'Disabled,Kgs,Lbs'],
    ['AllowDecimalsMeasurements', 'Decimals in lengths', 'Yes'],
  ],
  Sync: [
    ['MessageCheckInterval', 'Look for messages every (minutes)', '5', 'disabled,1,5,10,30'],
    ['BackgroundSyncMode', 'Background sync', 'Send and Receive', 'Send and Receive,Send,Receive,disabled'],
    ['BackgroundSyncJobsCheck', 'Jobs in the background sync', 'Both', 'Both,Existing Jobs,New Jobs,Disabled'],
    ['SyncDateRange', 'Days ahead', '3', '1,2,3,5,7'],
    ['ShowSyncFilters', 'Filters on the sync page', 'Yes'],
    ['SyncFiles', 'Send photos', 'Yes', 'Yes,Wifi,No'],
    ['AutoSyncFiles', 'Send photos with the job', 'Yes'],
    ['SyncBurstCount', 'Changes in one request', '200'],
    ['CollapseSync', 'Join repeated changes', 'Yes'],
    ['SendOnlyOnSend', 'Receive nothing while sending', 'No'],
    ['SyncFullInventory', 'Always send the whole inventory', 'No'],
    ['CheckSyncWarnings', 'Warn about unfinished work', 'Yes'],
    ['CheckSyncDate', 'Ask for a sync after (days)', '0'],
    ['RemoveJobsFromDeviceAfterXDays', 'Offer to remove jobs after (days)', '30'],
    ['ResyncDiaryEveryTime', 'Refresh the diary at each visit', 'No'],
    ['CheckDatabase', 'Check that the office can be reached', 'No'],
    ['SyncVersion', 'Sync version', 'Live', 'Live,Debug'],
    ['VehicleLogin', 'Choose the vehicle at login', 'No'],
    ['Validate Vehicle on Login', 'Check the vehicle at login', 'No'],
  ],
  Places: [
    ['EnableGoogleMaps', 'Maps', 'Yes'],
    ['EnableGPSTracking', 'Record positions', 'No'],
    ['TrackingIntervalSetting', 'Record every (minutes)', '15'],
    ['BackgroundLocationTracking', 'Positions in the background', 'Disabled', 'Disabled,Enabled'],
    ['SetBranchLocationAlert', 'Alerts at the depots', 'No'],
    ['SetJobLocationAlert', 'Alerts at the addresses', 'No'],
    ['LocationAlertRadius', 'Distance (metres)', '200'],
  ],
});

/** The sync page only reads the user's own value (`cvalue`) of these settings, so they need one from the start. */
const settingsWithOwnValue = new Set(['SyncDateRange', 'ShowSyncFilters']);

export const generalSettings = settings.map((row) =>
  settingsWithOwnValue.has(row.ccode!) ? { ...row, cvalue: row.ckeyaction! } : row,
);
