export type JobTypeEntries = Record<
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

/** The office expects these, though the device has nothing to say in them. */
const tariff = `TMOrigin TMDest TMTariff TMValue TMValueAmt TMUnit TMNetWeight TMAdjWeight TMDiscounts TMStgDiscounts
  TMShuttle TMShuttleDist TMShuttleDestDist TMEstType TMUnpackType TMDays TMExtraDest TMExtraOrigin TMExtraOTDest
  TMExtraOTOrigin TMLHDiscount TMOptions TMSITDays TMSITLocation TMSITMiles`.split(/\s+/);

/** The children of the `JobType` element, in their order. */
export const createJobTypeRequest = (job: string, entries: Partial<JobTypeEntries>) => ({
  RNumber: job,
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
  ...Object.fromEntries(tariff.map((name) => [name, ''])),
  Combine: entries.jtcCombine,
  OverallDistance: '',
  SelectDests: '',
});
