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

/** The server expects these elements, although the app always leaves them empty. */
const emptyElements =
  `TMOrigin TMDest TMTariff TMValue TMValueAmt TMUnit TMNetWeight TMAdjWeight TMDiscounts TMStgDiscounts
  TMShuttle TMShuttleDist TMShuttleDestDist TMEstType TMUnpackType TMDays TMExtraDest TMExtraOrigin TMExtraOTDest
  TMExtraOTOrigin TMLHDiscount TMOptions TMSITDays TMSITLocation TMSITMiles`.split(/\s+/);

/** The order of the elements matters. */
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
