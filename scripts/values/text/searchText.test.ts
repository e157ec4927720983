import { expect, test } from 'vitest';
import { toSearchText } from './searchText';

test.each([
  ['Œuvrard', 'oeuvrard'],
  ['أحمد', 'احمد'],
  ['Große Straße ١٢', 'grosse strasse 12'],
])('%s is found by somebody who types %s', (name, typed) => expect(toSearchText(name)).toContain(toSearchText(typed)));
