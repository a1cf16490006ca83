import { expect, test } from 'vitest';
import { AgentVoiceAssignments } from './voiceAssignments.ts';

test('the voices in use are those of other Bots, including ones just chosen', () => {
  const agents = [
    { id: 'otis', name: 'Otis', voiceId: 'birch' },
    { id: 'wren', name: 'Wren', voiceId: 'birch' },
    { id: 'pip', name: 'Pip', voiceId: 'cedar' },
    { id: 'new', name: 'New' },
  ];
  const taken = AgentVoiceAssignments.forAgent(agents, 'pip');
  expect([...taken.keys()]).toEqual(['birch']);
  const pending = new Map([
    ['wren', 'maple'],
    ['new', 'elm'],
  ]);
  expect(AgentVoiceAssignments.assignedVoices(taken, pending)).toEqual(['birch', 'maple', 'elm']);
});
