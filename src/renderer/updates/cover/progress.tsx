import { DialogContext } from '../../platform/ui-kit/dialog/dialogContext.ts';
import { useRequiredContext } from '../../platform/ui-kit/state/requiredContext.ts';
import { KitShimmerText } from '../../platform/app-kit/status/activity.tsx';
import { UpdateBar } from '../UpdateBar.tsx';

interface UpdateCoverProgressProps {
  /** From 0 to 1; null while nobody knows how far it is. */
  fraction: number | null;
  readout: string;
  /** A new one brings in a new readout; the same one changes it in place. */
  readoutKey: string;
  isCounting: boolean;
}

export const UpdateCoverProgress = (props: UpdateCoverProgressProps) => (
  <div className="tamb-update-cover__progress">
    <UpdateBar fraction={props.fraction} label={props.readout} />
    <span key={props.readoutKey} data-counting={props.isCounting || undefined}>
      {props.readout}
    </span>
  </div>
);

interface UpdateCoverHeadlineProps {
  headlineText: string;
  detailText: string | null;
  isLeaving: boolean;
  isWorking: boolean;
}

/** Names the cover. */
export function UpdateCoverHeadline(props: UpdateCoverHeadlineProps) {
  const { headlineText, detailText, isLeaving, isWorking } = props;
  const { titleId } = useRequiredContext(DialogContext, 'UpdateCoverHeadline', 'KitDialog');
  return (
    <header data-leaving={isLeaving || undefined}>
      <h1 id={titleId}>{isWorking ? <KitShimmerText>{headlineText}</KitShimmerText> : headlineText}</h1>
      {detailText && <p className="tamb-update-cover__detail">{detailText}</p>}
    </header>
  );
}
