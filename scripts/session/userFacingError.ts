/** What the user has asked for can't be done, and its message tells him why. Of any other error he reads no details. */
export class UserFacingError extends Error {}
