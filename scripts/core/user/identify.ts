import { database } from '#database/database';
import { code } from '#records/codes/code';
import type { ReferenceRow } from '#session/rows';
import { checkLogin, type LoginVerdict, normalizeUserName } from './credentials';
import { findStaffMatches } from './session';

/**
 * Users may sign in with their initials, their number or their e-mail address. But their data is always stored under
 * the name with which they have signed in first. A name that several people share, such as the e-mail address of a
 * team, has data of its own.
 */
async function findStoredName(typedName: string): Promise<string> {
  const storedNames = await database.userNames();
  if (storedNames.includes(typedName)) return typedName;
  const staff = await code.getUserList();
  const findPerson = (name: string): ReferenceRow | undefined => {
    const matches = findStaffMatches(staff, name);
    return matches.length === 1 ? matches[0] : undefined;
  };
  const person = findPerson(typedName);
  const nameOfSamePerson = person && storedNames.find((name) => findPerson(name) === person);
  return nameOfSamePerson ?? typedName;
}

/** The returned name is the one under which the user's data is stored. */
export async function identifyUser(
  typedName: string,
  password: string,
): Promise<{ name: string; verdict: LoginVerdict }> {
  const name = await findStoredName(normalizeUserName(typedName));
  return { name, verdict: await checkLogin(name, password) };
}
