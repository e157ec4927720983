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
