interface UrlContent {
  /** The MIME type. */
  enc: string;
  /** Is empty if the content of the URL isn't in base64. */
  b64: string;
}

/** Parses a URL such as "data:image/jpeg;base64,AAAA". Returns false for a text of another form. */
export function parseUrl(url: string): UrlContent | false {
  const [head, scheme, type = '', parameters = ''] = /^([^:;,]*):([^;,]*);([^,]*),/.exec(url) ?? [];
  if (head === undefined) return false;
  const isBase64 = parameters.split(';').includes('base64');
  return { enc: scheme === 'data' ? type : 'application/octet-stream', b64: isBase64 ? url.slice(head.length) : '' };
}

/** Returns false if the file has no content yet. */
export const getUrl = (file: { fiencoding?: string; fidata?: string }): string | false => {
  const { fiencoding: mimeType, fidata: content } = file;
  return !!mimeType && !!content && `data:${mimeType};base64,${content}`;
};
