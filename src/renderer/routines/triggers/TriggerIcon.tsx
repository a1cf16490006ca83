import type { Routine } from '../../../contracts/coordinator/routine.ts';
import { hasWrongSchedule } from '../../../foundation/model/schedules/routineTimes.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';

export const TriggerIcon = ({ routine }: { routine: Routine }) =>
  hasWrongSchedule(routine) ? (
    <Icon name="exclamation-circle" className="tamb-routine-warning" />
  ) : (
    <Icon name={routine.trigger.type === 'cron' ? 'clock' : 'link'} />
  );
