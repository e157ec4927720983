import type { DynamicModalField } from '#core/toolkit/editor/dynamicModal';
import type { DiaryEntry } from '#database/rows';

type Field = DynamicModalField<DiaryEntry>;

const time = { type: 'time', desc: 'Time of task' } as const;

export const diaryEntryFields = {
  actionField: {
    text: 'Description',
    value: 'dddesc',
    group: 'Details',
    disabled: true,
    lookup: { filter: 'Action', column: 'cdesc', line: 'cdesc', sort: 'cdesc' },
    validate: { req: true },
  },
  dateField: { text: 'Date', value: 'dddate', type: 'date' },
  timeFields: [
    { text: 'OnSite Time', value: 'ddonsite', ...time },
    { text: 'Start Time', value: 'ddtime', ...time },
    { text: 'Hours (Est)', value: 'ddhours', convert: 'hours', desc: 'Estimated Duration of task' },
    { text: 'Hours (Act)', value: 'ddhoursact', convert: 'hours', desc: 'Actual Duration of task' },
  ],
  assignmentFields: [
    { text: 'Branch', value: 'ddbranch', disabled: true, lookup: { filter: 'Branch', column: 'ccode' } },
    { text: 'Assigned', value: 'ddassigned', disabled: true, lookup: { filter: 'Payemp', column: 'ccode' } },
  ],
  completedField: {
    text: 'Completed',
    value: 'ddcompleted',
    disabled: true,
    lookup: { filter: 'YN', column: 'ccode', line: 'ccode' },
  },
  estimateFields: [
    { text: 'Labour (Est)', value: 'ddlabest', type: 'number' },
    { text: 'Vehicles (Est)', value: 'ddvehest', type: 'number' },
  ],
  commentsField: {
    text: 'Comments',
    value: 'ddcomment',
    type: 'area',
    height: '4em',
    desc: 'Brief comments about task',
    isFormattedNote: true,
  },
  detailsField: {
    text: 'Details',
    value: 'dddebrief',
    type: 'area',
    height: '8em',
    desc: 'Details of task',
    isFormattedNote: true,
  },
  jobField: {
    text: 'Removal',
    value: 'rpidnumber',
    disabled: true,
    desc: 'Removal Number',
    groupClass: 'hideable detailsHide',
  },
} satisfies Record<string, Field | Field[]>;
