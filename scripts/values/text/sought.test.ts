/*
 * Checks that a name contains what somebody types for it, after `sought` has normalized both.
 */
import { expect, test } from 'vitest';
import { sought } from './sought';

test.each([
  ['Œuvrard', 'oeuvrard'],
  ['أحمد', 'احمد'],
  ['Große Straße ١٢', 'grosse strasse 12'],
])('%s is found by somebody who types %s', (name, typed) => expect(sought(name)).toContain(sought(typed)));
