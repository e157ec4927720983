/** An error whose message is written for the user, and is shown to them. Other errors are only described in general. */
export class UserFacingError extends Error {}
