/* The PDF library needs these functions. iOS has them from version 17.4 on. */

Promise.withResolvers ??= <T>() => {
  const result = {} as PromiseWithResolvers<T>;
  result.promise = new Promise<T>((resolve, reject) => Object.assign(result, { resolve, reject }));
  return result;
};

/** Copies the content instead of moving it. That is enough for the library, which only shortens buffers. */
ArrayBuffer.prototype.transferToFixedLength ??= function (length) {
  return this.slice(0, length);
};
