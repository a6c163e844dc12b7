/** What the card of a leave plan shows. */
export interface LeavePlanData {
  readonly title: string;
}
