import type { DescMethodUnary } from '@bufbuild/protobuf';
import { Code, ConnectError, createClient, createRouterTransport } from '@connectrpc/connect';
import { beforeEach, expect, test } from 'vitest';
import type { LibraryPage } from '../../../contracts/host/library.ts';
import { realClock } from '../../../foundation/clock.ts';
import { documentPath } from '../../../foundation/model/documents/documentFiles.ts';
import {
  AgentStoreDocumentVisibility,
  AgentStoreKind,
  AgentStoreShareVisibility,
} from '../../../proto/duzaziru/v1/agent_store_pb.js';
import { CanvasVisibility } from '../../../proto/duzaziru/v1/canvases_pb.js';
import type { CreateBackendClient } from '../../accounts/backend/backendClient.ts';
import { startLibrary } from './startLibrary.ts';

const [own, theirs] = ['store-own-aaaaaaaaaaaaaaaaaaaa', 'store-ida-aaaaaaaaaaaaaaaaaaaa'];
type Answers = Record<string, (request: never) => unknown>;
let answers: Answers;
let generation = 0;

/** The real client and messages, with answers by the calls' names. */
const createService: CreateBackendClient = (service) =>
  createClient(
    service,
    createRouterTransport((router) => {
      for (const method of service.methods)
        if (method.methodKind === 'unary')
          router.rpc(method as DescMethodUnary, async (request) => {
            const answer = answers[method.localName];
            if (!answer) throw new ConnectError(method.localName, Code.Unimplemented);
            return answer(request as never) as never;
          });
    }),
  );
const { handlers, forget } = startLibrary({
  core: {
    clock: realClock,
    settings: { getAccountGeneration: () => generation, getActiveAccountScope: () => undefined },
  },
  access: { getTeamId: async () => 7 } as never,
  createService,
  readOwnStoreId: async () => own,
});
const ask = <Method extends keyof typeof handlers>(
  method: Method,
  args: Parameters<(typeof handlers)[Method]>[0],
) => handlers[method](args as never, {} as never) as ReturnType<(typeof handlers)[Method]>;

const canvas = (canvasId: string, hour: number, more = {}) => ({
  storeId: own,
  canvasId,
  title: canvasId,
  updatedAt: `2027-03-01T${String(hour).padStart(2, '0')}:00:00Z`,
  visibility: CanvasVisibility.PRIVATE,
  orvoBotContributorAgentIds: ['wren'],
  ...more,
});
const notFound = () => {
  throw new ConnectError('gone', Code.NotFound);
};
const idsOf = (pages: readonly LibraryPage[]) =>
  pages.map((page) => (page.kind === 'canvas' ? page.canvasId : page.documentId));

beforeEach(() => {
  answers = {
    listUserCanvases: ({ pageToken }: { pageToken: string }) =>
      pageToken === ''
        ? { canvases: [canvas('old', 1), canvas('/odd', 2)], nextPageToken: 'more', storeId: own }
        : { canvases: [canvas('new', 9)] },
    listAgentStoreDirectory: () => ({
      files: ['plan', 'broken', 'away', 'gone'].map((id, index) => ({
        relPath: documentPath(id),
        lastModifiedMs: BigInt(Date.UTC(2027, 2, 1, 5 - index)),
      })),
    }),
    readAgentStoreFile({ relativePath }: { relativePath: string }) {
      if (relativePath === documentPath('plan'))
        return {
          content: '# Fair plan',
          documentOwnerView: { visibility: AgentStoreDocumentVisibility.TEAM, canShareToTeam: true },
        };
      if (relativePath === documentPath('gone')) return notFound();
      const code = relativePath === documentPath('broken') ? Code.InvalidArgument : Code.PermissionDenied;
      throw new ConnectError('no', code);
    },
  };
});

test('a user’s pages are listed in one order, and unreadable ones mark the list as degraded', async () => {
  const listed = await ask('listLibraryPages', { includeDocuments: true });
  expect(idsOf(listed.pages)).toEqual(['new', 'plan', 'broken', 'old']);
  expect(listed).toMatchObject({ storeId: own, isComplete: true, isDegraded: true });
  expect(listed.pages[1]).toMatchObject({ title: 'Fair plan', visibility: 'team', canShareToTeam: true });
  expect(listed.pages[2]).toMatchObject({ title: 'broken', visibility: 'unknown', canShareToTeam: false });
});

test('only pages in the user’s own store are found', async () => {
  answers.getCanvasMetadata = ({ canvasId }: { canvasId: string }) =>
    canvasId === 'new' ? { metadata: canvas('new', 9) } : notFound();
  const refs = [
    { kind: 'document', storeId: own, documentId: 'plan' },
    { kind: 'canvas', storeId: theirs, canvasId: 'new' },
    { kind: 'active-user-store-canvas', canvasId: 'new' },
    { kind: 'document', storeId: own, documentId: 'away' },
    { kind: 'canvas', storeId: own, canvasId: 'gone' },
  ] as const;
  const statuses = async (includeDocuments: boolean) =>
    (await ask('resolveLibraryPages', { refs: [...refs], includeDocuments })).map(({ status }) => status);
  expect(await statuses(true)).toEqual(['found', 'absent', 'found', 'failed', 'absent']);
  expect(await statuses(false)).toEqual(['absent', 'absent', 'found', 'absent', 'absent']);
});

test('a teammate’s page says who shared it, and all other pages are left out', async () => {
  const share = (canvasId: string, more = {}) => ({
    storeId: theirs,
    pathPrefix: `canvases/${canvasId}`,
    visibility: AgentStoreShareVisibility.TEAM,
    kind: AgentStoreKind.USER,
    owningTeamId: 7,
    ownerDisplayName: 'Ida Brand',
    ...more,
  });
  answers.listSharedAgentStores = () => ({
    listings: [
      share('posters'),
      share('revoked', { revokedAtMs: 5 }),
      share('mine', { storeId: own }),
      share('elsewhere', { owningTeamId: 8 }),
      share('of-pip'),
    ],
  });
  answers.getCanvasMetadata = ({ storeId, canvasId }: { storeId: string; canvasId: string }) => ({
    metadata: canvas(canvasId, 9, {
      storeId,
      canShareToTeam: true,
      orvoBotContributorAgentIds: [canvasId === 'of-pip' ? 'pip' : 'wren'],
    }),
  });
  const { pages, isComplete } = await ask('listLibraryTeamPages', { agentId: 'wren' });
  expect(isComplete).toBe(true);
  expect(pages).toMatchObject([
    { canvasId: 'posters', sharedByTeammate: 'Ida Brand', visibility: 'team', canShareToTeam: false },
  ]);
});

test.each([
  ['the account changes', () => (generation += 1)],
  ['the team changes', forget],
])('when %s during a listing, nobody gets it', async (_, change) => {
  const before = answers.listUserCanvases!;
  answers.listUserCanvases = (request) => {
    change();
    return before(request);
  };
  await expect(ask('listLibraryPages', { includeDocuments: false })).rejects.toThrow(
    'The signed-in account changed while its pages were being listed.',
  );
  answers.listUserCanvases = before;
  expect((await ask('listLibraryPages', { includeDocuments: false })).pages).toHaveLength(2);
});
