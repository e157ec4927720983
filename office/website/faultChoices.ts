import type { Fault } from '../faults';

/** Each fault lasts until the visitor selects another one. */
export const faultChoices: [label: string, fault: Fault][] = [
  ['All is well', {}],
  ['Nobody is there', { down: true }],
  ['Answers take 20 seconds', { slow: 20_000 }],
  ['Answers get lost', { lose: true }],
  ['Answers are cut off', { cut: true }],
  ['Answers are a plain “TRUE”', { plain: true }],
  ['A hotel’s login page answers', { page: true }],
  ['The server has an error', { status: 500 }],
  ['The office refuses', { error: 'FALSE The office is closed for lunch.' }],
];
