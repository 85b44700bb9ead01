import { randomBytes, type ScryptOptions, scrypt, scryptSync, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';

const keyLength = 32;
const usualCost = 16_384;
const hashElsewhere = promisify<string, Buffer, number, ScryptOptions, Buffer>(scrypt);

/** Node's other threads also read files and compress replies: however many people sign in, some stay free for that. */
const atOnce = 2;
const waiting: (() => void)[] = [];
let underWay = 0;

async function hashInTurn(password: string, salt: Buffer, cost: number, begin?: () => void): Promise<Buffer> {
  if (underWay < atOnce) underWay += 1;
  else await new Promise<void>((goOn) => waiting.push(goOn));
  try {
    begin?.();
    return await hashElsewhere(password, salt, keyLength, { N: cost });
  } finally {
    const next = waiting.shift();
    if (next) next();
    else underWay -= 1;
  }
}

/** The work factor stands in the stored text, so that it can rise without shutting anyone out. */
const storedText = (cost: number, salt: Buffer, hash: Buffer) =>
  ['scrypt', cost, salt.toString('base64'), hash.toString('base64')].join('$');

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16);
  return storedText(usualCost, salt, await hashInTurn(password, salt, usualCost));
}

/** While it works, nobody is answered: for the start of the server. */
export function hashAtStart(password: string): string {
  const salt = randomBytes(16);
  return storedText(usualCost, salt, scryptSync(password, salt, keyLength, { N: usualCost }));
}

/** When its turn has come, `begin` counts the try, or refuses it. */
export async function passwordMatches(
  password: string,
  stored: string,
  begin?: () => void,
): Promise<boolean> {
  const [scheme, cost, salt, hash] = stored.split('$');
  if (scheme !== 'scrypt' || !salt || !hash) return false;
  const given = await hashInTurn(password, Buffer.from(salt, 'base64'), Number(cost), begin);
  return timingSafeEqual(given, Buffer.from(hash, 'base64'));
}

export const isStrongEnough = (password: string) =>
  password.length >= 8 && /\p{L}/u.test(password) && /\d/.test(password);

/** What became of a new password elsewhere: this server has no other system to hand it to. */
export const noneConnected = { complete: false };
