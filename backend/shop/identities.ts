/** Who has an account at Facebook and Google, and what she types there. Davide has registered with his number. */
export const IDENTITIES = [
  {
    name: 'chiara.rinaldi@example.com',
    password: 'gelato al fico',
    person: {
      id: '10158',
      email: 'chiara.rinaldi@example.com',
      first_name: 'Chiara',
      last_name: 'Rinaldi',
      gender: 'female',
    },
  },
  {
    name: 'giulia.ferri@example.com',
    password: 'margherita',
    person: {
      id: '10159',
      email: 'giulia.ferri@example.com',
      first_name: 'Giulia',
      last_name: 'Ferri',
      gender: 'female',
    },
  },
  {
    name: '3331002004',
    password: 'liquirizia',
    person: { id: '10160', first_name: 'Davide', last_name: 'Sala', gender: 'male' },
  },
]
