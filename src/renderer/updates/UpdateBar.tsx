import './updateBar.css';

interface UpdateBarProps {
  /** From 0 to 1; null while nobody knows how far it is. */
  fraction: number | null;
  label: string;
}

/** Starts anew once `fraction` is known, instead of sliding there. */
export const UpdateBar = ({ fraction, label }: UpdateBarProps) => (
  <progress
    key={fraction === null ? 'sweep' : 'value'}
    className="tamb-update-bar"
    aria-label={label}
    value={fraction ?? undefined}
  />
);
