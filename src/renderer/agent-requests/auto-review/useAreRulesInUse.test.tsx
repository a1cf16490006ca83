import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../foundation/page/testing/mount.ts';
import { createManualClock } from '../../../foundation/timing/testing/manualClock.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { useAreRulesInUse } from './useAreRulesInUse.ts';

const Answer = () => String(useAreRulesInUse());

test('no rule is offered until it is known that the team doesn’t replace it', async () => {
  const host = createTestHost();
  const policy = Promise.withResolvers<null>();
  const getTeamMemberPolicy = vi.fn(() => policy.promise);
  const rules = { isEnabled: true, allowInstructions: [], blockInstructions: [] };
  Object.assign(host.handlers, { getTeamMemberPolicy, getAutoReviewInstructions: () => rules });
  const { client } = await openTestClient(host, createManualClock());
  const { container } = await mount(
    <TambClientProvider client={client}>
      <Answer />
    </TambClientProvider>,
  );
  await act(() => client.autoReviewInstructions.load());
  expect(getTeamMemberPolicy).toHaveBeenCalled();
  expect(container.textContent).toBe('undefined');
  await act(async () => policy.resolve(null));
  await vi.waitFor(() => expect(container.textContent).toBe('true'));
});
