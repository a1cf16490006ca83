import { createContext, type ReactNode, use, useState } from 'react';
import { invariant } from '../../../foundation/errors/invariant.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import type { ClientFailure } from '../../../foundation/resources/clientFailure.ts';
import { isRefusedFailure } from './failureKinds.ts';
import { ReadEnvironmentContext, type ReadSize } from './readEnvironment.ts';
import type { ReadDefinition } from './readSource.ts';

export interface ReadGroupFacts {
  members: ReadonlySet<string>;
  /** The reads that the group's own row covers. */
  summarized: ReadonlySet<string>;
  /** The group's own row, which the screen puts where it belongs. */
  status: ReactNode;
}

export const ReadGroupContext = createContext<ReadGroupFacts>({
  members: new Set(),
  summarized: new Set(),
  status: null,
});

export function ReadLoadingStatus(props: {
  name: string;
  size: ReadSize;
  reservesRetry?: boolean;
}): ReactNode {
  const { name, size } = props;
  const { ReadStatus } = use(ReadEnvironmentContext);
  const { members, summarized } = use(ReadGroupContext);
  if (!ReadStatus || summarized.has(name)) return null;
  const { reservesRetry = members.has(name) } = props;
  return <ReadStatus read={name} size={size} state="loading" reservesRetry={reservesRetry} />;
}

export interface ReadFailureStatusProps {
  definition: ReadDefinition;
  size: ReadSize;
  failure: ClientFailure;
  retry(): void;
  message?: MessageId;
}

export function ReadFailureStatus(props: ReadFailureStatusProps): ReactNode {
  const { definition, size, failure, retry, message = definition.copy } = props;
  const { ReadStatus } = use(ReadEnvironmentContext);
  const { summarized } = use(ReadGroupContext);
  /** Until the store publishes something new, the pressed button waits. */
  const [pressedFor, setPressedFor] = useState<ClientFailure | null>(null);
  invariant(ReadStatus, `"${definition.name}" failed under a TambClientProvider with no readStatus`);
  if (isRefusedFailure(failure) || summarized.has(definition.name)) return null;

  const run = () => {
    setPressedFor(failure);
    retry();
  };
  return (
    <ReadStatus
      read={definition.name}
      size={size}
      state="failed"
      copy={{ message, detail: failure.display?.detail ?? null }}
      retry={failure.retry && { ...failure.retry, isPending: pressedFor === failure, run }}
    />
  );
}
