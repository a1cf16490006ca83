/** The user's secrets by name. */
export type UserSecrets = Readonly<Record<string, string>>;

const MAX_COUNT = 200;
const MAX_VALUE_LENGTH = 32_768;
const MAX_TOTAL_LENGTH = 262_144;
const MAX_NAME_LENGTH = 128;

/** What is wrong with a set of secrets, or null. */
export function validateUserSecrets(secrets: UserSecrets, locale = 'en'): string | null {
  const entries = Object.entries(secrets);
  if (entries.length > MAX_COUNT) return `Too many secrets (max ${MAX_COUNT})`;
  for (const [name] of entries) {
    const problem = nameProblem(name);
    if (problem) return problem;
  }
  const tooLong = entries.find(([, value]) => value.length > MAX_VALUE_LENGTH);
  if (tooLong)
    return `The value of ${tooLong[0]} is too large (max ${MAX_VALUE_LENGTH.toLocaleString(locale)} characters)`;
  const total = entries.reduce((sum, [name, value]) => sum + name.length + value.length, 0);
  return total > MAX_TOTAL_LENGTH ? 'The combined size of all secrets is too large' : null;
}

/** The box hands them to programs as variables of the environment. */
function nameProblem(name: string): string | null {
  if (name.length > MAX_NAME_LENGTH) return `A secret’s name has at most ${MAX_NAME_LENGTH} characters`;
  return /^[A-Za-z_][A-Za-z0-9_]*$/.test(name)
    ? null
    : 'A secret’s name can have only letters, digits and underscores, and can’t begin with a digit';
}
