/** The card's platform knows its questions by the keys of their texts. */
export const questions = [
  'lang-zel-card-kbq-q1',
  'lang-zel-card-kbq-q2',
  'lang-zel-card-kbq-q3',
  'lang-zel-card-kbq-q4',
  'lang-zel-card-kbq-q5',
  'lang-zel-card-kbq-q6',
  'lang-zel-card-kbq-q7',
  'lang-zel-card-kbq-q8',
  'lang-zel-card-kbq-q9',
  'lang-zel-card-kbq-q10',
]
