/** The computer that the helper steers: one of its own, or a container that others use too. */
export type BoxComputerRuntime =
  { kind: 'own' } | { kind: 'shared'; containerName: string; dockerHost?: string };

export interface BoxComputer {
  runtime: BoxComputerRuntime;
  /** The helper's program, if it isn't the app's own. */
  entry: string | undefined;
}

export function boxComputerFromEnv(env: Readonly<Record<string, string | undefined>>): BoxComputer {
  const containerName = env.TAMB_BOX_COMPUTER_CONTAINER?.trim();
  const dockerHost = env.TAMB_BOX_COMPUTER_DOCKER_HOST?.trim();
  return {
    runtime: containerName
      ? { kind: 'shared', containerName, ...(dockerHost && { dockerHost }) }
      : { kind: 'own' },
    entry: env.TAMB_BOX_COMPUTER_ENTRY || undefined,
  };
}

/** The helper's environment. A `DOCKER_HOST` from the user's own shell is never taken for a shared computer's. */
export function boxComputerChildEnv(
  inherited: Readonly<Record<string, string | undefined>>,
  runtime: BoxComputerRuntime,
): Record<string, string> {
  const { DOCKER_HOST, ...rest } = inherited;
  const texts = Object.entries(runtime.kind === 'shared' ? rest : { ...rest, DOCKER_HOST }).filter(
    (entry): entry is [string, string] => entry[1] !== undefined,
  );
  return {
    ...Object.fromEntries(texts),
    TAMB_BOX_COMPUTER: '1',
    ...(runtime.kind === 'shared' && {
      BOX_COMPUTER_BACKEND: 'shared-docker',
      BOX_COMPUTER_SHARED_CONTAINER_NAME: runtime.containerName,
      ...(runtime.dockerHost && { DOCKER_HOST: runtime.dockerHost }),
    }),
  };
}
