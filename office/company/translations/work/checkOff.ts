/**
 * Holds the German for ticking off pieces, by hand or by scan, and for managing the checks they
 * belong to. Two sets of status texts look alike but differ in effect: "flagged as" announces that
 * a missing, not delivered or not collected mark will be cleared, while "marked as" tells the user
 * to set the opposite status first. Spelling on the English side counts down to the space before
 * the comma in the "flagged as" lines. The limit of 10 checks is written into both languages
 * rather than passed as %1, so a new limit means editing both sides. In the duplicate scan text %1
 * is the object and %2 the scan, and swapping them would still read smoothly but tell the user
 * something wrong.
 */
export default `
Method|Transportart
Check|Prüfung
Checks|Prüfungen
Checked|Abgehakt
Checked Off|Abgehakt
Unchecked|Nicht abgehakt
Checked By|Geprüft von
Hide|Ausblenden
Show|Anzeigen
Grid|Kacheln
Size|Größe
By|Von
When|Wann
of|von
Add Items|Stücke hinzufügen
No Items|Keine Stücke
No Actual Inventory Items match the current search criteria|Kein Stück der Packliste passt zu dieser Auswahl
No Check Off types exist|Es gibt noch keine Prüfung
Add Check Off Type|Prüfung hinzufügen
Edit Type|Prüfung bearbeiten
Delete Type?|Prüfung löschen?
Are you sure you want to delete this Type?|Soll diese Prüfung wirklich gelöscht werden?
No Check Type|Keine Prüfung
You need to Add a Check Type before checking off items|Bitte zuerst eine Prüfung hinzufügen
There are no items to scan|Es gibt keine Stücke zum Scannen
Please Choose a Check|Bitte eine Prüfung wählen
This item is voided. It can not be checked off.|Dieses Stück ist storniert. Es kann nicht abgehakt werden.
Other visits have checked off pieces in it. They would lose their ticks.|Andere Einsätze haben darin Stücke abgehakt. Sie würden ihre Haken verlieren.
In another check|In einer anderen Prüfung
Item already checked against %1|Das Stück ist schon abgehakt bei %1
This will Update All items in this Checkoff Group.|Das ändert alle Stücke dieser Gruppe.
Proceed|Weiter
%1 items checked off|%1 Stücke abgehakt
%1 items unchecked|Haken bei %1 Stücken entfernt
Unknown Item|Unbekanntes Stück
Edit Unknown Item|Unbekanntes Stück bearbeiten
Erroneous Scan(s)|Fehlerhafte Scans
Item with scanned barcode: %1 does not exist in Current inventory|Das Stück mit dem Barcode %1 steht nicht auf der Packliste
Create as New Item|Als neues Stück anlegen
Do not Check off Item|Nicht abhaken
Item is not assigned to this job. Please double-check your item.|Das Stück gehört nicht zu diesem Auftrag. Bitte noch einmal prüfen.
Set Starting Number?|Erste Nummer
Enter the Starting Number for the Items you are about to Add|Mit welcher Nummer beginnen die neuen Stücke?
Add Checklist Items?|Stücke hinzufügen?
Enter Number of Items you would like to Add|Wie viele Stücke kommen dazu?
Blank|Ohne
Item|Stück
Note|Hinweis
The name of a check must not contain a comma.|Der Name einer Prüfung darf kein Komma enthalten.
Another check has this name already.|Eine andere Prüfung heißt schon so.
You have reached a limit of 10 checks|Mehr als 10 Prüfungen sind nicht möglich
Single Check Off Per Diary Enabled|Je Termin gibt es nur eine Prüfung
Item Checked|Schon abgehakt
The office does not know this item yet. Please sync, then check it off.|Das Büro kennt dieses Stück noch nicht. Bitte gleichen Sie ab und haken Sie es dann ab.
This item does not belong to this check.|Dieses Stück gehört nicht zu dieser Prüfung.
Please enter a whole number from %1 to %2.|Bitte geben Sie eine ganze Zahl von %1 bis %2 ein.
This item is unknown on this job. You can make changes on the inventory screen to add this item to the job.|Dieses Stück ist im Auftrag unbekannt. Auf der Seite „Umzugsgut“ können Sie es hinzufügen.
Reference|Referenz
Case Measurements|Maße des Behälters
Measurements|Maße
Error Modifying Object. Please Try Again Later.|Das Objekt konnte nicht geändert werden. Bitte versuchen Sie es später noch einmal.
Object Modified|Objekt geändert
New Object Created|Objekt angelegt
Taken into this job: %1|In diesen Auftrag übernommen: %1
Error Creating Casing. Please Try Again Later.|Der Behälter konnte nicht angelegt werden. Bitte versuchen Sie es später noch einmal.
Object %1 has already been added with the scan of '%2'|Objekt %1 wurde schon mit dem Scan „%2“ hinzugefügt
Item has been created for tracking purposes.|Das Stück wurde zur Nachverfolgung angelegt.
Item Not Present|Stück nicht vorhanden
Small|Klein
Item flagged as Missing , this status will be cleared|Das Stück war als fehlend vermerkt. Der Vermerk wird entfernt.
Item flagged as Not Delivered , this status will be cleared|Das Stück war als nicht geliefert vermerkt. Der Vermerk wird entfernt.
Item flagged as Not Collected , this status will be cleared|Das Stück war als nicht abgeholt vermerkt. Der Vermerk wird entfernt.
Missing Status Cleared|Vermerk „Fehlt“ entfernt
Not Delivered Status Cleared|Vermerk „Nicht geliefert“ entfernt
Not Collected Status Cleared|Vermerk „Nicht abgeholt“ entfernt
Item is marked as Missing. Please mark item Found first.|Das Stück ist als fehlend vermerkt. Bitte vermerken Sie es zuerst als gefunden.
Item is marked as Not Delivered. Please mark item Delivered first.|Das Stück ist als nicht geliefert vermerkt. Bitte vermerken Sie es zuerst als geliefert.
Item is marked as Not Collected. Please mark item Collected first.|Das Stück ist als nicht abgeholt vermerkt. Bitte vermerken Sie es zuerst als abgeholt.
Add Check|Prüfung hinzufügen
Next Check|Nächste Prüfung
Already Checked Off|Schon abgehakt
%1 items already checked off|%1 Stücke sind schon abgehakt
A check is kept with its items. Please add the items first.|Eine Prüfung gehört zu ihren Stücken. Bitte fügen Sie zuerst die Stücke hinzu.
The check is no longer there.|Die Prüfung gibt es nicht mehr.
Other diary entries have ticks in the check.|Andere Einsätze haben Häkchen in der Prüfung.
The check "%1" is no longer there.|Die Prüfung „%1“ gibt es nicht mehr.
`;
