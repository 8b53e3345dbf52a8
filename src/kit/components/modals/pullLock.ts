// Phones let a gesture and a scroll view share a finger.
export {};
