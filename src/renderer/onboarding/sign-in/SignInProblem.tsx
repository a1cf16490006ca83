/** Why the last try failed. */
export const SignInProblem = ({ text }: { text: string | null }) =>
  text && (
    <p className="tamb-onboarding__problem" role="alert">
      {text}
    </p>
  );
