/** What engines make of a text differs. Read it by `readMoment` or `readDate`. */
interface TextOfUnknownForm {
  readMoment: never;
}

interface DateConstructor {
  new <Value extends number | string | Date>(value: Value): string extends Value ? TextOfUnknownForm : Date;
  parse<Text extends string>(text: Text): string extends Text ? TextOfUnknownForm : number;
}
