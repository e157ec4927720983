// Who can't have the app's own script has nothing else to say so.
addEventListener(
  'error',
  ({ target }) => {
    const line = target.type === 'module' && document.querySelector('#loading p');
    if (line)
      line.textContent =
        'The files of Tavu were not found. They belong at the root of an address, not in a folder. If they are there, please try again in a few minutes.';
  },
  true,
);

// This came to browsers with the last of what the app can't do without.
if (!''.isWellFormed)
  addEventListener('DOMContentLoaded', () => {
    document.querySelector('#loading p').textContent =
      'This phone, or its browser, is too old for Tavu. It needs iOS 16.4, or Android 7 with an up-to-date Chrome.';
  });
