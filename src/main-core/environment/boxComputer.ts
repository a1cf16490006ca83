/** Where the helper that works the box's computer runs it. */
export type BoxComputerRuntime =
  { kind: 'own' } | { kind: 'shared'; containerName: string; dockerHost: string | undefined };

export interface BoxComputer {
  runtime: BoxComputerRuntime;
  /** The helper's own script, when it isn't the app's. */
  entry: string | undefined;
}

type Env = Readonly<Record<string, string | undefined>>;

export function boxComputerFromEnv(env: Env): BoxComputer {
  const containerName = env.TAMB_BOX_COMPUTER_SHARED_CONTAINER;
  const dockerHost = env.TAMB_BOX_COMPUTER_DOCKER_HOST || undefined;
  return {
    runtime: containerName ? { kind: 'shared', containerName, dockerHost } : { kind: 'own' },
    entry: env.TAMB_BOX_COMPUTER_ENTRY || undefined,
  };
}

export function boxComputerChildEnv(environment: {
  boxComputer: BoxComputer;
  childProcessEnvironment: Env;
}): Record<string, string> {
  const { runtime } = environment.boxComputer;
  const env: Env = {
    ...environment.childProcessEnvironment,
    TAMB_BOX_COMPUTER: '1',
    ...(runtime.kind === 'shared' && {
      BOX_COMPUTER_BACKEND: 'shared-docker',
      BOX_COMPUTER_SHARED_CONTAINER_NAME: runtime.containerName,
      // The developer's own setting may lead to another machine than the one with the shared container.
      DOCKER_HOST: runtime.dockerHost,
    }),
  };
  return Object.fromEntries(
    Object.entries(env).filter((entry): entry is [string, string] => entry[1] !== undefined),
  );
}
