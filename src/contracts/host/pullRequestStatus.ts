export const PULL_REQUEST_STATUSES = ['open', 'draft', 'merged', 'closed'] as const;

export interface PullRequestStatus {
  title: string;
  status: (typeof PULL_REQUEST_STATUSES)[number];
}
