// Laboratory results of stored grain. Some figures appear under several field names, because responses name them differently.
import type { Grain } from '../data/depots'

/**
 * Computes sample figures for corn, rice or soybeans from the grain and a sample number, without
 * randomness or shared state, so the same input gives the same results. Most figures are a base
 * value plus a multiple of a step from the sample number. Readers that look figures up by key, as
 * the quality confirmation does, skip keys that are absent.
 */
export type LaboratoryResults = Record<string, number>

/**
 * Also removes floating-point residue: 3 * 0.1 is 0.30000000000000004 and becomes 0.3.
 */
const roundToTenths = (value: number) => Math.round(value * 10) / 10

/** Creates sample laboratory results. `sampleNumber` varies the figures. */
export function createLaboratoryResults(grain: Grain, sampleNumber: number): LaboratoryResults {
  // Whole numbers from 0 up cycle through steps 0 to 6. Sample 9 gives step 2, and so an impurity
  // of 0.6.
  const step = sampleNumber % 7
  const impurity = roundToTenths(0.4 + step * 0.1)
  // Different pages read these two fields.
  const commonResults = { impurity, impurities: impurity }
  if (grain === '玉米') {
    const [incompleteGrains, brokenGrains] = [roundToTenths(2.1 + step * 0.4), roundToTenths(1.2 + step * 0.3)]
    return {
      ...commonResults,
      waterContent: roundToTenths(13.2 + step * 0.1),
      capacity: 702 + step * 6,
      mildew: roundToTenths(0.3 + step * 0.2),
      hotDamage: 0,
      uncompleteGrain: incompleteGrains,
      uncompleteRate: incompleteGrains,
      mildewChange: roundToTenths(step * 0.1),
      brokenGrain: brokenGrains,
      brokenSample: brokenGrains,
    }
  }
  if (grain === '水稻') {
    const [roughness, brownRice] = [roundToTenths(79.2 + step * 0.3), roundToTenths(0.6 + step * 0.1)]
    return {
      ...commonResults,
      waterContent: roundToTenths(14.1 + step * 0.1),
      roughnessRatio: roughness,
      increaseRoughness: roughness,
      brownRice: brownRice,
      guwaicao: brownRice,
      milledRiceRate: roundToTenths(63.5 + step * 0.4),
      riceYield: roundToTenths(66.2 + step * 0.3),
      yellowGrainRice: roundToTenths(0.1 + step * 0.1),
      intermixing: roundToTenths(1 + step * 0.2),
    }
  }
  // Any grain not handled above gets soybean figures. `grainRateComplete` falls as the step rises,
  // from 92.5 to 89.5.
  const protein = roundToTenths(39.1 + step * 0.2)
  return {
    ...commonResults,
    waterContent: roundToTenths(11.8 + step * 0.1),
    protein,
    proteinDissolutionRate: protein,
    fracture: roundToTenths(1.4 + step * 0.2),
    soybeanMildew: roundToTenths(step * 0.1),
    grainRateComplete: roundToTenths(92.5 - step * 0.5),
    thermalDamage: roundToTenths(0.1 + step * 0.1),
    damage: roundToTenths(3.1 + step * 0.3),
    immature: roundToTenths(0.8 + step * 0.1),
  }
}
