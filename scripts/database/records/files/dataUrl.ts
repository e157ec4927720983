interface UrlContent {
  /** The MIME type. */
  enc: string;
  /** The content in base64. It is empty if the URL has its content in another form. */
  b64: string;
}

/**
 * Splits a data URL, such as "data:image/jpeg;base64,AAAA", into its type and its content. Returns false if the text is
 * no data URL.
 */
export function parseUrl(url: string): UrlContent | false {
  const [head, scheme, type = '', parameters = ''] = /^([^:;,]*):([^;,]*);([^,]*),/.exec(url) ?? [];
  if (head === undefined) return false;
  const isBase64 = parameters.split(';').includes('base64');
  return { enc: scheme === 'data' ? type : 'application/octet-stream', b64: isBase64 ? url.slice(head.length) : '' };
}

/** Returns the data URL of a stored file, or false if the file has no content yet. */
export const getUrl = (file: { fiencoding?: string; fidata?: string }): string | false => {
  const { fiencoding: mimeType, fidata: content } = file;
  return !!mimeType && !!content && `data:${mimeType};base64,${content}`;
};
