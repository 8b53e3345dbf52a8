export function GoalMadeScreen() {
  return null;
}
