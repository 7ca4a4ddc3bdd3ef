// Laboratory results of stored grain. Some figures appear under several field names, because responses name them differently.
import type { Grain } from '../data/depots'

export type Findings = Record<string, number>

const tenths = (value: number) => Math.round(value * 10) / 10

/** Creates sample results. `sample` is a running number that varies the figures. */
export function createFindings(grain: Grain, sample: number): Findings {
  const step = sample % 7
  const impurity = tenths(0.4 + step * 0.1)
  const common = { impurity, impurities: impurity }
  if (grain === '玉米') {
    const [uncomplete, broken] = [tenths(2.1 + step * 0.4), tenths(1.2 + step * 0.3)]
    return {
      ...common,
      waterContent: tenths(13.2 + step * 0.1),
      capacity: 702 + step * 6,
      mildew: tenths(0.3 + step * 0.2),
      hotDamage: 0,
      uncompleteGrain: uncomplete,
      uncompleteRate: uncomplete,
      mildewChange: tenths(step * 0.1),
      brokenGrain: broken,
      brokenSample: broken,
    }
  }
  if (grain === '水稻') {
    const [rough, outer] = [tenths(79.2 + step * 0.3), tenths(0.6 + step * 0.1)]
    return {
      ...common,
      waterContent: tenths(14.1 + step * 0.1),
      roughnessRatio: rough,
      increaseRoughness: rough,
      brownRice: outer,
      guwaicao: outer,
      milledRiceRate: tenths(63.5 + step * 0.4),
      riceYield: tenths(66.2 + step * 0.3),
      yellowGrainRice: tenths(0.1 + step * 0.1),
      intermixing: tenths(1 + step * 0.2),
    }
  }
  const protein = tenths(39.1 + step * 0.2)
  return {
    ...common,
    waterContent: tenths(11.8 + step * 0.1),
    protein,
    proteinDissolutionRate: protein,
    fracture: tenths(1.4 + step * 0.2),
    soybeanMildew: tenths(step * 0.1),
    grainRateComplete: tenths(92.5 - step * 0.5),
    thermalDamage: tenths(0.1 + step * 0.1),
    damage: tenths(3.1 + step * 0.3),
    immature: tenths(0.8 + step * 0.1),
  }
}
