export function GoalColorsScreen() {
  return null;
}
