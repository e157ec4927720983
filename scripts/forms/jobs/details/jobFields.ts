/*
 * Describes the fields of the form that edits a job, in separate lists for the customer, the
 * uplift, the destination and the general information. Lists that depend on a parameter of the
 * office are functions, so they read it each time they are called. The other lists are constants
 * that are built once, when the module is loaded, together with their lookups. A field with a
 * `group` opens a new section, and the fields after it carry none. An estimated move that is
 * entered as text is converted by preSave in editJob, which stores an empty ISO date if it can't
 * read the text.
 */
import { mapOrFloorLabel } from '#core/summary/summarySettings';
import type { DynamicModalField, Fields } from '#core/toolkit/editor/dynamicModal';
import type { Job } from '#database/rows';
import { isParameterOn } from '#session/codes';
import { accessField, areaField, branchField, codeLookup, countryFields, jobTypeField, required } from '../fields';

type Field = DynamicModalField<Job>;
/**
 * Taken from the field type, so the helpers below accept just the columns that a field accepts.
 */
type Column = Field['value'];

/**
 * The result is a plain field that can be spread into a larger one, for example to add a `group`
 * or a date type.
 */
const readOnlyField = (text: string, column: Column): Field => ({ text, value: column, disabled: true });

/** Some companies store the floor here instead of the map reference. */
const mapField = (column: Column): Field => ({
  text: mapOrFloorLabel(),
  value: column,
  lookup: isParameterOn('MaptoFloor') ? { filter: 'Floor', column: 'cdesc', line: 'cdesc', action: true } : undefined,
});

/**
 * Returns false instead of a field if the parameter is off. The entry then stays in the list as
 * false, so code that goes through the fields has to skip it.
 */
const contactField = (column: Column) => isParameterOn('ShowContactInRemovals') && { text: 'Contact', value: column };

/**
 * If one of these three columns changes, preSave builds the filed name `rname` again. A company
 * goes into the last name, with an empty first name: "Acme Ltd" is then filed as it is.
 */
export const clientFields: Fields<Job> = [
  { group: 'Client', text: 'Last Name', value: 'rlast', desc: 'eg. Last Name or Company Name', ...required },
  { text: 'Title', value: 'rtitle', ...codeLookup('Title') },
  { text: 'First Name', value: 'rfirst' },
];

/**
 * The column names don't follow one pattern. The distance of the uplift is `rdistancef` and its
 * map reference `rmapref`, but at the destination they are `rdistance` and `rmapreft`. The email
 * is `remail`, without the "f" of the other columns.
 */
export const originFields = (): Fields<Job> => [
  { group: 'Uplift', text: 'Line 1', value: 'rfadd1', desc: 'eg. Address Line 1' },
  { text: 'Line 2', value: 'rfadd2' },
  { text: 'Suburb', value: 'rfsub', ...required },
  ...countryFields<Job>('rfcountry', 'rfcountrycode'),
  { text: 'Post', value: 'rfpost' },
  { text: 'Access', value: 'rfaccess', ...accessField('4em') },
  mapField('rmapref'),
  { text: 'Distance', value: 'rdistancef', type: 'number' },
  contactField('rfcontact'),
  { text: 'Comments', value: 'rfcomment', ...areaField('4em') },
  { text: 'Phone', value: 'rfphone', ...areaField('4em') },
  { text: 'Mobile', value: 'rfmobile', type: 'tel' },
  { text: 'Email', value: 'remail', type: 'email', desc: 'Email' },
];

/**
 * The name is a required field of its own. It isn't derived from the customer's name and doesn't
 * follow when that is corrected.
 */
export const destinationFields = (): Fields<Job> => [
  { group: 'Destination', text: 'Name', value: 'rtname', desc: 'eg. Name at Destination', ...required },
  { text: 'Line 1', value: 'rtadd1', desc: 'eg. Address Line 1' },
  { text: 'Line 2', value: 'rtadd2' },
  { text: 'Suburb', value: 'rtsub', ...required },
  ...countryFields<Job>('rtcountry', 'rtcountrycode'),
  { text: 'Post', value: 'rtpost' },
  { text: 'Access', value: 'rtaccess', ...accessField('4em') },
  mapField('rmapreft'),
  { text: 'Distance', value: 'rdistance', type: 'number' },
  contactField('rtcontact'),
  { text: 'Comments', value: 'rtcomment', ...areaField('4em') },
  { text: 'Phone', value: 'rtphone', desc: 'eg: Contact Details', ...areaField('4em') },
  { text: 'Mobile', value: 'rtmobile', type: 'tel' },
  { text: 'Email', value: 'rtemail', type: 'email' },
];

/**
 * The number can only be read here, because contacts and invoices refer to the job by it in
 * `rpidnumber`. A plain edit of this one column would leave them behind with the old number.
 */
const details: Fields<Job> = [
  { group: 'Details', ...readOnlyField('Number', 'rnumber') },
  { text: 'File', value: 'rfile' },
  { text: 'Branch', value: 'rbrch', ...branchField() },
  { text: 'Type', value: 'rtype', ...jobTypeField() },
  { text: 'Status', value: 'rstatus', ...codeLookup('Status'), ...required },
  readOnlyField('Entered By', 'rsmintsales'),
  { text: 'Sales Rep', value: 'rsalesrep', ...codeLookup('Payemp') },
  { text: 'Move Mgr', value: 'rmanager', ...codeLookup('Payemp') },
  { text: 'Referral', value: 'rreferral', ...codeLookup('Promos', { line: 'cdesc' }) },
  { text: 'Comments', value: 'rrefercomments', desc: 'eg. Referral Comments' },
  { text: 'Quote To', value: 'rquotesto', desc: 'eg. Who the quote is to be sent to', ...codeLookup('Quotes To') },
  { text: 'Conf To', value: 'rconfidential', desc: 'eg. Job is Confidential to', ...codeLookup('Confidential') },
  { text: 'Language', value: 'rlanguage', desc: "eg. Customer's prefered Language", ...codeLookup('Language') },
  { text: 'Insured By', value: 'rinsby', ...codeLookup('Insured By') },
  { text: 'Insured Amount', value: 'rinsval', type: 'number', step: '100' },
];

/**
 * The net weight is entered in pounds. The form has no fields for `rlbs` and `rkgs`, because
 * preSave fills them when `rnl` changes: 100 gives "100" and "45.36". The ports are shown but
 * can't be edited.
 */
const shipping: Fields<Job> = [
  { group: 'Shipping', ...readOnlyField('Origin Port', 'rportf') },
  readOnlyField('Dest Port', 'rport'),
  { text: 'Size', value: 'rsize', ...codeLookup('Size') },
  { text: 'Dest Type', value: 'rixtype', ...codeLookup('Int Type') },
  { text: 'Method', value: 'rmethod', ...codeLookup('Method') },
  { text: 'Service', value: 'rservice', ...codeLookup('Im Service') },
  { text: 'Load Type', value: 'rloadtype', ...codeLookup('Load Type') },
  { text: 'Pack Type', value: 'rpacktype', ...codeLookup('Pack Type') },
  { text: 'Volume', value: 'rmeters', type: 'number', convert: 'volume', step: '0.001' },
  { text: 'Net Weight (lbs)', value: 'rnl', type: 'number', step: '1' },
];

/** Some companies enter the date of the move as a text, such as "mid March". */
export const informationFields = (): Fields<Job> => [
  ...details,
  {
    group: 'Dates',
    text: 'Est Move',
    value: 'rsmestmove',
    type: isParameterOn('EstMoveDisplay') ? 'date' : 'text',
  },
  { ...readOnlyField('Survey', 'rsminspection'), type: 'date' },
  readOnlyField('Time', 'rsmtime'),
  readOnlyField('Followup', 'rsmdtfollowup'),
  ...shipping,
  {
    group: 'Other',
    text: 'Competitors',
    value: 'rsmcompetitors',
    desc: 'eg. Companies competing against',
    ...areaField('5em'),
    lookup: { filter: 'Competitors', column: 'ccode', line: 'ccode', action: true, multiple: true },
  },
];
