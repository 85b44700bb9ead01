// Test files share the stores of one browser: what one leaves there would reach the next.
localStorage.clear();
sessionStorage.clear();
