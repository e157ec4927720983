import type { Section } from '../build/section';
import { charges } from './charges';
import { checkSummary } from './checks';
import { diary, receipt } from './diary';
import { feedback } from './feedback';
import { inventory } from './inventory/inventory';
import { materials } from './materials';
import { object } from './object';
import { photos } from './photos';
import { review } from './review';
import { special } from './special';
import { timesheeting } from './timesheeting';

/** Sections that draw into one block stand there in this order. */
export const sections = {
  inventory,
  object,
  checksummary: checkSummary,
  materials,
  special,
  receipt,
  diary,
  charges,
  photos,
  review,
  timesheeting,
  feedback,
} satisfies Record<string, Section>;
