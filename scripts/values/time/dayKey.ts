/** What belongs to no job, but to a day, stands under its date, or a key that begins with it. A job's number may have dashes too. */
export const isDayKey = (key: string): boolean => /^\d{4}-\d\d-\d\d/.test(key);
