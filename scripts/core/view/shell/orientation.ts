import { computed, effect } from '@preact/signals-core';
import { screen } from '#device/screen';
import { getSetting } from '#session/codes';
import { current } from '#session/current';

type Orientation = 'portrait' | 'landscape';

/** Any other text than "Portrait" or "Landscape" lets the user turn the device. */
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

export function applyOrientationSetting(): void {
  const orientation = computed(() => (current.deviceSize === 'small' ? 'portrait' : orientationSetting()));
  effect(() => lockScreen(orientation.value));
}

/** `true` locks the screen as it is now. The app doesn't use this function yet. Keep it and its name. */
export const lockOrientation = (wanted?: boolean | Orientation): void =>
  lockScreen(wanted === true ? currentOrientation() : wanted || orientationSetting());
