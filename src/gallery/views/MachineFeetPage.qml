import Orvo.Gallery

// Every machine with each number of foot pairs; the page scrolls.
ModelGrid {
    cells: Array.from({ length: 6 * machines.length }, (_, i) => machines[Math.floor(i / 6)] + " " + (i % 6 + 1))
    rows: 6
}
