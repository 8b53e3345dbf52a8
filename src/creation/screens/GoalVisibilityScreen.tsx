export function GoalVisibilityScreen() {
  return null;
}
