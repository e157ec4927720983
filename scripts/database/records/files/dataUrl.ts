interface UrlContent {
  /** The MIME type. */
  enc: string;
  /** Empty when the content is not written in base64. */
  b64: string;
}

/** Takes a data URL apart; false when it is none. */
export function parseUrl(url: string): UrlContent | false {
  const [head, scheme, type = '', parameters = ''] = /^([^:;,]*):([^;,]*);([^,]*),/.exec(url) ?? [];
  if (head === undefined) return false;
  const isBase64 = parameters.split(';').includes('base64');
  return { enc: scheme === 'data' ? type : 'application/octet-stream', b64: isBase64 ? url.slice(head.length) : '' };
}

/** The data URL of a stored file; false while it has no content. */
export const getUrl = ({ fiencoding, fidata }: { fiencoding?: string; fidata?: string }): string | false =>
  !!fiencoding && !!fidata && `data:${fiencoding};base64,${fidata}`;
