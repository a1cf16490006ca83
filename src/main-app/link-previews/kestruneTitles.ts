import { Code, ConnectError } from '@connectrpc/connect';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import type { TitledLink } from '../../foundation/model/links/titledLinks.ts';
import { createDeadlinePolicy, DeadlineExceededError } from '../../foundation/timing/deadline.ts';
import { CloudAgentsMethods } from '../../proto/duzaziru/v1/cloud_agents_pb.js';
import { serviceOf } from '../../proto/serviceOf.ts';
import type { BackendAccess } from '../accounts/backend/backendAccess.ts';
import { createTambMivrenBackendClient } from '../accounts/backend/backendClient.ts';

const KestruneService = serviceOf('duzaziru.v1.KestruneService', CloudAgentsMethods);

/** The backend doesn't know what the link leads to, or won't tell this user. */
const QUIET_CODES = [
  Code.NotFound,
  Code.PermissionDenied,
  Code.Unauthenticated,
  Code.InvalidArgument,
  Code.FailedPrecondition,
  Code.Unimplemented,
];

const deadline = createDeadlinePolicy({ name: 'link-preview.mivren-title', timeoutMs: 5000 });

export async function kestruneLinkTitleOf(link: TitledLink, backend: BackendAccess): Promise<string | null> {
  if (link.kind !== 'pull-request' && link.kind !== 'cloud-agent') return null;
  const service = createTambMivrenBackendClient(KestruneService, backend);
  try {
    const title = await deadline.run(async (signal) => {
      if (link.kind === 'pull-request')
        return (await service.getPullRequestMergeStatus({ prUrl: link.prUrl }, { signal })).title;
      const request = { bcId: link.bcId, doNotThrowIfSetupNotFinished: true };
      return (await service.getKestruneInfo(request, { signal })).composer?.composer?.name;
    });
    return title || null;
  } catch (error) {
    if (error instanceof ConnectError && QUIET_CODES.includes(error.code)) return null;
    if (error instanceof DeadlineExceededError)
      reportDesktopEdgeFailure('link-preview', 'mivren-title', error);
    throw error;
  }
}
