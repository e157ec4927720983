/*
 * Turns compact text lines into sample jobs, which the diary also uses to derive its entries. Each
 * line is split at the bars, then the customer and the addresses are split again and handed to the
 * helpers of `jobParts`, whose results are merged into one job. The position of a line decides its
 * phone number and survey time, so inserting a line changes both for the jobs after it.
 */
import { customerDetails, destinationAddress, moveDates, originAddress, type SampleJob, surveyDates } from './jobParts';

/** Number, status, volume in m³, size, customer, both addresses, and in how many days the survey and the move are. */
const jobLines = [
  'R10188|F|18.40|1 bedroom|Mr Hugo Brandt|14 Weir Close; Kingsmere; KM1 2AB|3 Park Road; Hallbrook; HB2 1QQ|-27|-12',
  'R10195|F|36.00|3 bedrooms|Mrs Mary Penrose|9 Chapel Street; Westerby; WY1 6TR|The Old Dairy; Kingsmere; KM4 7EH|-24|-9',
  'R10203|F|24.70|2 bedrooms|Mr Samir Haddad|Flat 6, Quay House; Westerby; WY2 1LD|18 Larch Avenue; Hallbrook; HB5 2FN|-20|-6',
  'R10210|S|29.50|2 bedrooms|Ms Nora Lindgren|21 Castle Row; Hallbrook; HB1 7UU|Depot Hallbrook; Hallbrook; HB1 4QT|-18|-4',
  'R10219|L|44.00|4 bedrooms|Mr George Whitlock|Beech House; Kingsmere; KM2 8AW|5 Harbour Steps; Westerby; WY2 3PS|-13|',
  'R10226|F|15.20|1 bedroom|Ms Aiko Tanaka|Flat 2, 30 Mill Lane; Hallbrook; HB3 1RT|77 Station Road; Westerby; WY1 4AB|-15|-3',
  'R10240|P|39.00|3 bedrooms|Mrs Olive Carter|2 Church Green; Hallbrook; HB6 1JD|11 Beacon Hill; Kingsmere; KM3 9RX|-8|18',
  'R10245|P|22.30|2 bedrooms|Mr Leon Fischer|48 Canal View; Hallbrook; HB2 6ND|6 Priory Gardens; Westerby; WY3 5MB|-5|24',
  'R10263|W|31.80|3 bedrooms|Mrs Grace Adeyemi|16 Orchard Rise; Kingsmere; KM1 9QD|25 Bridge Street; Hallbrook; HB1 2BH|-7|5',
  'R10269|W|19.60|2 bedrooms|Mr Pavel Novak|Flat 9, Tower Court; Westerby; WY1 8KE|4 Abbey Court; Hallbrook; HB4 2JJ|-6|7',
  'R10274|W|52.00|4 bedrooms|Dr Helen Marsh|The Rectory; Kingsmere; KM5 1CL|Quarry Farm; Westerby; WY6 4DF|-3|9',
  'R10279|W|12.50|1 bedroom|Mr Ben Archer|Flat 1, 8 Dock Road; Kingsmere; KM3 3DS|60 Park Road; Hallbrook; HB2 1QT|-2|11',
  'R10285|P|27.00|2 bedrooms|Ms Carla Rossi|33 Larch Avenue; Hallbrook; HB5 2FN|1 The Maltings; Westerby; WY3 8PP|4|28',
  'R10288|P|48.50|4 bedrooms|Mr Ian Douglas|Hillcrest; Westerby; WY4 2GT|12 Chapel Street; Kingsmere; KM2 6VN|5|33',
  'R10292|I|30.00|3 bedrooms|Mrs Yasmin Khan|7 Castle Row; Hallbrook; HB1 7UU|19 Beacon Hill; Kingsmere; KM3 9RX|8|',
  'R10296|I|20.00|2 bedrooms|Mr Oscar Lund|52 Quay Street; Westerby; WY2 7LN|28 Weir Close; Kingsmere; KM1 2AB|11|',
];

/**
 * Lets a split text be spread into three parameters. The cast checks nothing at run time: a
 * customer with four words would push the phone number out of its place, so names here need
 * exactly title, first and last name.
 */
type ThreeTexts = [string, string, string];

/**
 * The first line gives R10188 a survey on "@-27" at 09:00 and a move on "@-12"; the second job has
 * its survey at 11:30.
 */
function createJob(line: string, index: number): SampleJob {
  // A line that ends with a bar yields an empty `moveDay`. Spreading that empty text adds no
  // fields, so the job has no move dates at all.
  const [rnumber, rstatus, rmeters, rsize, customer = '', origin = '', destination = '', surveyDay, moveDay] =
    line.split('|');
  // Adding to 10 keeps the ending at two digits: index 0 gives 10 and index 15 gives 25.
  const phone = `07700 9003${10 + index}`;
  return {
    rnumber,
    rtype: 'DOM',
    rstatus,
    rmeters,
    rsize,
    rpacktype: 'We pack fragile goods',
    ...(rstatus === 'S' && { rmethod: 'STO' }),
    ...customerDetails(...(customer.split(' ') as ThreeTexts), phone),
    ...originAddress(...(origin.split('; ') as ThreeTexts)),
    ...destinationAddress(...(destination.split('; ') as ThreeTexts)),
    ...surveyDates(`@${surveyDay}`, index % 2 ? '11:30' : '09:00'),
    ...(moveDay && moveDates(`@${moveDay}`)),
  };
}

/** With these simple jobs, lists and searches look as they do at a real company. */
export const fillerJobs = jobLines.map(createJob);
