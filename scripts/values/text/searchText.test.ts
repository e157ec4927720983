/*
 * Checks that a name and a differently typed search match once both have gone through
 * `toSearchText`.
 */
import { expect, test } from 'vitest';
import { toSearchText } from './searchText';

test.each([
  ['Œuvrard', 'oeuvrard'],
  ['أحمد', 'احمد'],
  ['Große Straße ١٢', 'grosse strasse 12'],
])('%s is found by a search for %s', (text, search) => expect(toSearchText(text)).toContain(toSearchText(search)));
