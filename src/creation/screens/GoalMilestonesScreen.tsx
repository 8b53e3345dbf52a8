export function GoalMilestonesScreen() {
  return null;
}
