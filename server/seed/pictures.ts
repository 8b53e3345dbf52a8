/** What the picture search finds when no outside service is set. The words are what people may look for. */
export const searchPictures: Record<string, string> = {
  picture_mountains: 'mountain lake hike nature travel adventure climb',
  picture_beach: 'beach sea ocean summer holiday vacation swim surf',
  picture_forest: 'forest tree woods nature walk calm green',
  picture_city: 'city town travel night business street work',
  picture_coffee: 'coffee cafe tea morning break drink',
  picture_books: 'book read study learn school library write',
  picture_running: 'run running sport fitness health marathon exercise',
  picture_meditation: 'meditation yoga calm mindfulness breathe relax health',
  picture_food: 'food healthy cook eat salad recipe kitchen diet',
  picture_balloon: 'balloon travel dream sky adventure freedom',
  picture_desk: 'desk work office computer business focus project',
  picture_garden: 'garden flower plant spring nature grow',
  picture_guitar: 'guitar music play song art creative hobby',
  picture_house: 'house home family move dream building',
  picture_savings: 'money save savings coin finance budget plan',
  picture_camping: 'camping tent fire night stars outdoor weekend',
};

/** Their names hold "giph": the whiteboard leaves the ground of such pictures transparent. */
export const stickers: Record<string, string> = {
  giph_sun: 'sun good morning happy summer',
  giph_cloud: 'cloud rain sad weather',
  giph_star: 'star great favourite win',
  giph_heart: 'heart love like thanks',
  giph_check: 'check done yes ready finished',
  giph_coffee: 'coffee tea break morning',
  giph_rocket: 'rocket launch start go fast',
  giph_flower: 'flower spring thanks nice',
  giph_trophy: 'trophy win champion success',
  giph_balloons: 'balloon party birthday celebrate',
  giph_lightning: 'lightning energy idea fast power',
  giph_rainbow: 'rainbow hope colour happy',
  giph_moon: 'moon night sleep good night',
  giph_lamp: 'lamp light idea think question',
};
