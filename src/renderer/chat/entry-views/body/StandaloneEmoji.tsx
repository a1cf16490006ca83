import './standaloneEmoji.css';

/** Without a bubble. */
export const StandaloneEmoji = ({ text }: { text: string }) => (
  <p className="tamb-standalone-emoji">{text.trim()}</p>
);
