import { cpSync, mkdirSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

/**
 * Lays the models of the face check beside the client's other files. The package has them; they are too large to keep
 * in the project a second time.
 */

const file = (path: string) => fileURLToPath(new URL(path, import.meta.url));
const source = file('../node_modules/@vladmandic/human');
const target = file('../public/face-models');

mkdirSync(target, { recursive: true });
for (const model of ['antispoof', 'blazeface', 'facemesh', 'faceres', 'liveness']) {
  for (const part of ['json', 'bin']) {
    cpSync(`${source}/models/${model}.${part}`, `${target}/${model}.${part}`);
  }
}
cpSync(`${source}/LICENSE`, `${target}/licence.txt`);
