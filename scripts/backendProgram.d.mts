/**
 * Resolves to the arguments with which Node runs the bundled backend.
 */
export function backendProgram(): Promise<string[]>;
