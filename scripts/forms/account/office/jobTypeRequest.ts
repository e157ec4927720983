/** The values of the form in which the user asks for the charges of a type of job. */
export type JobTypeFormValues = Record<
  | 'jtcJobType'
  | 'jtcBranch'
  | 'jtcVolume'
  | 'jtcNetWeight'
  | 'jtcDate'
  | 'jtcDateiso'
  | 'jtcHours'
  | 'jtcAssigned'
  | 'jtcService'
  | 'jtcDestType'
  | 'jtcOrigin'
  | 'jtcOriginDistance'
  | 'jtcOriginPort'
  | 'jtcDestination'
  | 'jtcDestinationDistance'
  | 'jtcDestinationPort'
  | 'jtcCombine',
  string
>;

/** The elements of a `JobType` request that the server expects, although the app always leaves them empty. */
const emptyElements =
  `TMOrigin TMDest TMTariff TMValue TMValueAmt TMUnit TMNetWeight TMAdjWeight TMDiscounts TMStgDiscounts
  TMShuttle TMShuttleDist TMShuttleDestDist TMEstType TMUnpackType TMDays TMExtraDest TMExtraOrigin TMExtraOTDest
  TMExtraOTOrigin TMLHDiscount TMOptions TMSITDays TMSITLocation TMSITMiles`.split(/\s+/);

/**
 * Returns the request for the charges of a move, as the `JobType` element that is sent to the server. `entries` are the
 * values of the form. The order of the elements matters.
 */
export const createMoveChargesRequest = (jobNumber: string, entries: Partial<JobTypeFormValues>) => ({
  RNumber: jobNumber,
  Type: entries.jtcJobType,
  Assigned: entries.jtcAssigned,
  Branch: entries.jtcBranch,
  Destination: entries.jtcDestination,
  DestDist: entries.jtcDestinationDistance,
  Date: entries.jtcDate,
  Hours: entries.jtcHours,
  DestType: entries.jtcDestType,
  Origin: entries.jtcOrigin,
  OriginDist: entries.jtcOriginDistance,
  Service: entries.jtcService,
  JobType: entries.jtcJobType,
  Volume: entries.jtcVolume,
  OriginPort: entries.jtcOriginPort,
  DestPort: entries.jtcDestinationPort,
  ...Object.fromEntries(emptyElements.map((name) => [name, ''])),
  Combine: entries.jtcCombine,
  OverallDistance: '',
  SelectDests: '',
});
