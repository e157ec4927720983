import { database } from '#database/database';
import { code } from '#records/codes/code';
import type { CodeRow } from '#session/rows';
import { checkLogin, type LoginVerdict, normalizeUserName } from './credentials';
import { findStaffMatches } from './session';

/**
 * A person may type his code, his number or his e-mail address, but all that he has on this device lies under the one
 * with which he came first. Where a name may mean two people, each name stands for itself.
 */
async function nameHere(typed: string): Promise<string> {
  const known = await database.userNames();
  if (known.includes(typed)) return typed;
  const staff = await code.getUserList();
  const personOf = (name: string): CodeRow | undefined => {
    const [person, ...others] = findStaffMatches(staff, name);
    return others.length ? undefined : person;
  };
  const person = personOf(typed);
  return (person && known.find((name) => personOf(name) === person)) ?? typed;
}

/** Who wants to come in, by his name on this device, and whether he may. */
export async function identifyUser(typed: string, password: string): Promise<{ name: string; verdict: LoginVerdict }> {
  const name = await nameHere(normalizeUserName(typed));
  return { name, verdict: await checkLogin(name, password) };
}
