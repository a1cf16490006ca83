/** Where people keep their code, by the names that the backend gives these platforms. */
const names = {
  github: 'GitHub',
  gitlab: 'GitLab',
  bitbucket: 'Bitbucket',
  'azure-devops': 'Azure DevOps',
} as const;

export type CodeHost = keyof typeof names;

export const CODE_HOSTS = Object.keys(names) as readonly CodeHost[];

export const isCodeHost = (platform: string): platform is CodeHost => Object.hasOwn(names, platform);

export const codeHostName = (host: CodeHost): string => names[host];

/** What the state of a sign-in begins with. It also tells which code host a link has come back from. */
export const codeHostStatePrefix = (host: CodeHost): string =>
  `mivren_orvo_bot_${host.replaceAll('-', '_')}_v1.`;

export const codeHostOfState = (state: string): CodeHost | undefined =>
  CODE_HOSTS.find((host) => state.startsWith(codeHostStatePrefix(host)));
