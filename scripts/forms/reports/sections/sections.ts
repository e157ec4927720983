import type { Section, SectionName } from '../build/section';
import { special } from './special';

/** Sections that draw into one block stand there in this order. */
export const sections: Partial<Record<SectionName, Section>> = {
  special,
};
