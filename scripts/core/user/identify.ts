import { database } from '#database/database';
import { code } from '#records/codes/code';
import type { CodeRow } from '#session/rows';
import { checkLogin, type LoginVerdict, normalizeUserName } from './credentials';
import { findStaffMatches } from './session';

/**
 * Returns the name under which a user's data is stored on this device. People may sign in with their staff code, their
 * number or their e-mail address. But their data is always stored under the name with which they have signed in first.
 * If a name fits several people, such as an e-mail address that they share, it has data of its own.
 */
async function findStoredName(typedName: string): Promise<string> {
  const storedNames = await database.userNames();
  if (storedNames.includes(typedName)) return typedName;
  const staff = await code.getUserList();
  const findOnlyMatch = (name: string): CodeRow | undefined => {
    const [person, ...others] = findStaffMatches(staff, name);
    return others.length ? undefined : person;
  };
  const person = findOnlyMatch(typedName);
  return (person && storedNames.find((name) => findOnlyMatch(name) === person)) ?? typedName;
}

/** Returns under which name a user has data on this device, and whether they may sign in with this password. */
export async function identifyUser(
  typedName: string,
  password: string,
): Promise<{ name: string; verdict: LoginVerdict }> {
  const name = await findStoredName(normalizeUserName(typedName));
  return { name, verdict: await checkLogin(name, password) };
}
