export function base64ToBytes(base64: string): Uint8Array<ArrayBuffer> {
  const binaryText = atob(base64);
  const bytes = new Uint8Array(binaryText.length);
  for (let i = 0; i < binaryText.length; i++) bytes[i] = binaryText.charCodeAt(i);
  return bytes;
}

/** Encodes a text in any language. Only for short texts, because each byte becomes an argument of a function. */
export const toBase64 = (text: string): string => btoa(String.fromCharCode(...new TextEncoder().encode(text)));

export const fromBase64 = (base64: string): string => new TextDecoder().decode(base64ToBytes(base64));
