const logoSvg = `<svg xmlns="http://www.w3.org/2000/svg" width="360" height="80" viewBox="0 0 360 80">
<rect x="8" y="8" width="64" height="64" rx="14" fill="#0f3d66"/>
<path d="M28 30h24l5 26H23zM33 30c0-16 14-16 14 0" fill="none" stroke="#fff" stroke-width="4"/>
<circle cx="40" cy="44" r="5" fill="#ffd23e"/>
<text x="88" y="49" textLength="256" lengthAdjust="spacingAndGlyphs" font-family="sans-serif" font-size="28" font-weight="700" fill="#0f3d66">Lantern Removals</text>
</svg>`;

export const logos = ['HAL', 'WES'].map((branch) => ({
  FileName: `Logo${branch}.svg`,
  Data: Buffer.from(logoSvg).toString('base64'),
  Encoding: 'image/svg+xml',
}));
