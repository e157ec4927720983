import { getSetting } from '#session/codes';
import { isObjectConditionReport, type ReportSettings } from './settings';

/**
 * Whether a CSS rule may load a file from the internet although all `url(…)` were removed. Browsers don't parse values
 * with variables, so such a value can still hide a URL, for example as `\75rl(…)` or `image-set(…)`.
 */
function canHideUrl(rule: string): boolean {
  const hasVariable = /--|var\(|env\(/.test(rule);
  return hasVariable && /\\|(image|image-set|cross-fade|src)\(/i.test(rule);
}

/**
 * Removes everything that loads files from the internet. The browser parses and serializes the rules, which also closes
 * all braces, so that no rule applies outside of the report.
 */
function sanitizeCss(text: string): string {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(text);
  // Files that are embedded with `url(data:…)` may stay.
  const externalUrl = /url\((?!["']?data:)("[^"]*"|[^)]*)\)/gi;
  return (
    [...sheet.cssRules]
      .filter((rule) => rule instanceof CSSStyleRule || rule instanceof CSSConditionRule)
      .map(({ cssText }) => cssText.replace(externalUrl, 'none'))
      // A variable can still hide a URL.
      .filter((rule) => !canHideUrl(rule))
      .join('\n')
  );
}

export function reportStyle(settings: ReportSettings): { css: string; defaultClassName: string } {
  const isObject = isObjectConditionReport(settings);
  const officeCss = getSetting(isObject ? 'ObjectReportCss' : 'ReportCss').record.ccomments;
  if (officeCss) return { css: sanitizeCss(officeCss), defaultClassName: '' };
  return { css: '', defaultClassName: isObject ? 'object-add-on' : 'report-add-on' };
}

export const printCss = ({ printalltextblack = '', showlastusedinfo = '' }: ReportSettings): string =>
  (/^y/i.test(printalltextblack) ? '#divReportPrint, #divReportPrint * { color: black !important; }' : '') +
  (showlastusedinfo.toLowerCase() === 'no' ? '.showLastUsedInfo { display: none !important; }' : '');
