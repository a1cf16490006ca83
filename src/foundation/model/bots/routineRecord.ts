interface Automation<Run> {
  id: string;
  name: string;
  prompt: string;
  trigger: Record<string, unknown>;
  triggerDescription: string;
  isEnabled: boolean;
  createdAt: number;
  lastRunAt?: number | null | undefined;
  nextRunAt?: number | null | undefined;
  runs: readonly Run[];
  filePath?: string | undefined;
}

/** A Bot's automation in the shape of the routines that templates and plugins bring. */
export function routineFromAutomation<Run>(automation: Automation<Run>) {
  const { id, name, trigger, isEnabled, createdAt, lastRunAt, nextRunAt, runs, filePath } = automation;
  const schedule = trigger.type === 'cron' && typeof trigger.schedule === 'string' ? trigger.schedule : '';
  return {
    id,
    name,
    description: '',
    body: automation.prompt,
    trigger: { schedule, isEnabled },
    source: 'automation',
    sourceRef: null,
    pluginId: null,
    publishedByCurrentUser: false,
    scheduleDescription: automation.triggerDescription,
    triggerPresentation: { version: 1, trigger },
    createdAt,
    lastRunAt,
    nextRunAt,
    helperScripts: [],
    runs,
    filePath,
  };
}
