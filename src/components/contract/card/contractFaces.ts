import type { MakeFace } from './cardFace'
import { contractType1 } from './contractType1'
import { contractType4 } from './contractType4'
import { contractType5 } from './contractType5'
import { contractType6 } from './contractType6'
import { contractType7 } from './contractType7'
import { contractType9 } from './contractType9'

/** The card of each kind of contract. */
export const contractFaces: Record<number, MakeFace | undefined> = {
  1: contractType1,
  4: contractType4,
  5: contractType5,
  6: contractType6,
  7: contractType7,
  9: contractType9,
}
