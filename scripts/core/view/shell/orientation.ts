import { computed, effect } from '@preact/signals-core';
import { screen } from '#device/screen';
import { getSetting } from '#session/codes';
import { current } from '#session/current';

type Orientation = 'portrait' | 'landscape';

/** Locks the screen to "Portrait" or "Landscape". Any other text, such as "Any", lets the user turn the device. */
function lockScreen(orientationName: string): void {
  const orientation = orientationName.toLowerCase();
  const isOrientation = orientation === 'portrait' || orientation === 'landscape';
  void screen.lockOrientation(isOrientation ? orientation : undefined);
}

const orientationSetting = () => getSetting('LockScreenOrientation').value || 'Portrait';

function currentOrientation(): Orientation {
  const { width, height } = screen.size();
  return width > height ? 'landscape' : 'portrait';
}

/** Locks the screen as the setting says, also when the setting changes later. A small device is always upright. */
export function applyOrientationSetting(): void {
  const orientation = computed(() => (current.deviceSize === 'small' ? 'portrait' : orientationSetting()));
  effect(() => lockScreen(orientation.value));
}

// The app doesn't use this function yet. Keep it and its name.
/** Locks the screen as it is now (`true`), in the given orientation, or as the setting says. */
export const lockOrientation = (wanted?: boolean | Orientation): void =>
  lockScreen(wanted === true ? currentOrientation() : wanted || orientationSetting());
